#include "report/Pages.h"
#include "report/style/FontSpec.h"

static QString Described(const CArvContext& style)
{
    FontSpec spec({});
    spec.font = style.font;
    return spec.ToString(false) + ' ' + style.align + style.verticalAlign + (style.borders ? " framed" : "");
}

TEST(StyleText, ChangesWhatItNames)
{
    const std::pair<const char*, const char*> cases[] = {
        {"", "'Arial' S 9 B RGB 0 0 255 LC"},
        {"[I U S 12 CE TOP BORDER]", "'Arial' S 12 B I U RGB 0 0 255 CT framed"},
        {"R'Arial Narrow'S 8", "'Arial Narrow' S 8 RC"},
        {"I RGB 255 128 0 'Times'", "'Times' S 9 I RGB 255 128 0 LC"},
        {"'A B R N'", "'A B R N' S 9 LC"},
        {"[N CE [B 'Arial' S 16]", "'Arial' S 16 B CC"},
        {"S 0 S -3 S R BORDER NOBORDER PS 4 BOLD", "'Arial' S 9 B RGB 0 0 255 RC"},
        {"R 'never closed I", "'Arial' S 9 B RGB 0 0 255 RC"},
    };
    for (const auto& [text, expected] : cases) {
        CArvContext style;
        style.Apply(u"B RGB 0 0 255");
        EXPECT_EQ(style.Apply(QString(text)), QString(text).startsWith("[N")) << text;
        EXPECT_EQ(Described(style), expected) << text;
    }
}

TEST(StyleText, ItsFontIsWrittenBackAfterTheOtherTokens)
{
    const std::pair<const char*, const char*> cases[] = {
        {"'Arial Narrow' S 10 VCE", "VCE 'Arial Narrow' S 10"},
        {"", "'Arial Narrow' S 9"},
        {" [B  CE 'Arial'  RGB 255 0 0 U PS 2 S 0] ", "[CE PS 2 'Arial' S 9 B U RGB 255 0 0]"},
        {"RGB 0 0 0 I", "'Arial Narrow' S 9 I"},
    };
    for (const auto& [text, expected] : cases) EXPECT_EQ(FontSpec(QString(text)).ToString(*expected == '['), expected);
}
