#include "ui/Colours.h"
#include <gtest/gtest.h>

TEST(Colours, ContrastIsTheStandardRatio)
{
    EXPECT_NEAR(Contrast(Qt::black, Qt::white), 21, 0.01);
    EXPECT_NEAR(Contrast(Qt::white, QColor(0x76, 0x76, 0x76)), 4.54, 0.01); // the lightest grey for a text on white
}

TEST(Colours, AnyPairBecomesReadableAndKeepsItsHues)
{
    std::vector<QColor> colours;
    for (const int red : {0, 128, 192, 255})
        for (const int green : {0, 128, 192, 255})
            for (const int blue : {0, 128, 255}) colours.emplace_back(red, green, blue);
    const auto keepsHue = [](const QColor& given, const QColor& shown) {
        const bool hasHue = given.hslHue() >= 0 && shown.lightness() > 20 && shown.lightness() < 235;
        return !hasHue || std::abs(given.hslHue() - shown.hslHue()) <= 2;
    };
    for (const QColor& text : colours)
        for (const QColor& ground : colours) {
            SCOPED_TRACE(qPrintable(text.name() + " on " + ground.name()));
            const CellColours shown = Readable({text, ground});
            EXPECT_GE(Contrast(shown.text, shown.background), 4.5);
            EXPECT_TRUE(keepsHue(text, shown.text) && keepsHue(ground, shown.background));
            EXPECT_EQ(shown.text == text && shown.background == ground, Contrast(text, ground) >= 4.5);
        }
    EXPECT_EQ(Readable({Qt::black, QColor(192, 0, 0)}).text, Qt::black); // the red gives way
}
