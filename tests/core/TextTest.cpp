#include "core/Text.h"
#include "core/Random.h"
#include "core/Text1252.h"
#include "Notices.h"

TEST(Text, SplitsAtSeparators)
{
    EXPECT_EQ(SplitToArray("a,,b,", ','), QStringList({"a", "", "b"}));
    EXPECT_EQ(SplitToArray("  a , b ", ',', true), QStringList({"a", "b"}));
    EXPECT_EQ(SplitToArray("a, ", ',', true), QStringList("a"));
    EXPECT_EQ(SplitToArray("", ','), QStringList());
}

TEST(Text, FitsToAWidth)
{
    EXPECT_EQ(FitToWidth("abcdef", 3, false, ' ', true), "abcdef");
    EXPECT_EQ(FitToWidth("abcdef", 3, true, ' ', false), "abc");
    EXPECT_EQ(FitToWidth("7", 3, false, '0', false), "007");
}

TEST(Text, MakesFileNames) { EXPECT_EQ(MakeValidFileName("Été à \"Pau\" : 1/2 <finale>?"), "Éte a Pau  12 finale"); }

TEST(Text, ReadsTheCommandLine)
{
    const auto read = [](const QStringList& arguments) {
        QStringList texts;
        for (const CommandOption& option : ParseCommandLine(arguments)) texts << option.key + "=" + option.value;
        return texts;
    };
    EXPECT_EQ(
        read({"-import", "/tmp/Pau - finale.pce", "-exit"}), QStringList({"import=/tmp/Pau - finale.pce", "exit="}));
    EXPECT_EQ(read({"-import", "a", "b.pce", "-a-b"}), QStringList({"import=a b.pce", "a-b="}));
    EXPECT_EQ(read({"a.pce", "-", "x"}), QStringList({"=a.pce", "=x"}));
}

TEST(Text1252, ReadsAndWritesBothEncodings)
{
    EXPECT_EQ(From1252("\xC9ric \x9C\x80"), "Éric œ€");
    EXPECT_EQ(From1252("Éric œ€"), "Éric œ€");
    EXPECT_EQ(From1252("caf\xE9"), "café") << "the beginning of a longer UTF-8 character";
    EXPECT_EQ(From1252("\xEF\xBB\xBFPau"), "Pau");
    EXPECT_EQ(To1252("Éric œ€ Michał Kovačević 🛶"), "\xC9ric \x9C\x80 Michal Kovacevic ?");
    for (const char* text : {"Éric œ€", "Michał", "Ã©", "🛶", ""}) EXPECT_EQ(From1252(To1252OrUtf8(text)), text);
    EXPECT_EQ(To1252OrUtf8("Éric"), "\xC9ric");
}

TEST(Random, DrawsTheSameNumbersEverywhere)
{
    Random random(1);
    for (int expected : {41, 18467, 6334}) EXPECT_EQ(random.Next(), expected);
}
