#include "pagelib/core/LineBreaker.h"
#include "pagelib/devices/fonts/DalFontManager.h"
#include <gtest/gtest.h>

using namespace tyx;

namespace {

std::string Lines(const LineBreaker& breaker, std::string_view text, bool fillLines = false)
{
    std::string lines;
    while (!text.empty()) lines.append(breaker.TakeLine(text, fillLines).text) += '|';
    return lines;
}

}

TEST(LineBreaker, BreaksAtSpacesAndCutsOnlyWordsThatFitNoLine)
{
    const struct {
        const char* text;
        int width; // a character is 6 wide
        const char* lines;
    } cases[] = {
        {"four more", 48, "four|more|"},
        {"four more", 54, "four more|"},
        {"four more words", 54, "four more|words|"},
        {"a b\n\nc\n", 99, "a b||c|"},
        {"abcdefgh ij", 20, "abc|def|gh|ij|"},
        {"a bcdefg", 24, "a|bcde|fg|"},
        {"ab c\n\nd", 2, "a|b|c||d|"},
        {"a\n\nb", -5, "a||b|"},
        {"ab   cd", 18, "ab | cd|"},
    };
    const auto courier = DalFontManager::Instance().GetFont({.faceName = "Courier", .height = -10});
    for (const auto& c : cases) EXPECT_EQ(Lines({*courier, c.width, 0}, c.text), c.lines) << c.width;
    EXPECT_EQ(Lines({*courier, 48, 0}, "four more", true), "four mor|e|");
    EXPECT_EQ(Lines({*courier, 48, 12.5}, "four more"), "fou|r|mor|e|");
}

TEST(LineBreaker, ItalicsEndWithTheInkOfTheirLastCharacter)
{
    const auto italic = DalFontManager::Instance().GetFont({.faceName = "Helvetica", .height = -1000, .italic = true});
    const LineBreaker breaker(*italic, 0, 0);
    EXPECT_EQ(breaker.WidthOf("af"), 556 + 416);
    EXPECT_EQ(breaker.WidthOf("a."), 556 + 214);
    EXPECT_EQ(breaker.WidthOf("f "), 278 + 278);
}
