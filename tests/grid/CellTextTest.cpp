#include "grid/CellText.h"
#include "User.h"
#include <gtest/gtest.h>

TEST(CellText, CutsPastedLines)
{
    const struct {
        const char* line;
        QStringList texts;
    } cases[] = {
        {"1,5\t7", {"1", "5", "7"}},
        {" MARTIN  Paul \tK1H\r", {"MARTIN  Paul", "K1H"}},
        {"a\t", {"a"}},
        {"\t\tc", {"", "", "c"}},
        {"\r", {}},
    };
    for (const auto& c : cases) EXPECT_EQ(CutPastedLine(c.line), c.texts) << c.line;
}

TEST(CellText, CutsPastedTables)
{
    const PasteRules semicolons{";", true}, data{";", false}, all{"\t", false, false, false};
    const struct {
        const char* text;
        PasteRules rules;
        QStringList titles;
        QList<QStringList> lines;
    } cases[] = {
        {"Nom;Club", semicolons, {"Nom", "Club"}, {}},
        {"Nom;Club", data, {"", ""}, {{"Nom", "Club"}}},
        {"Nom;;Club\r\nA;;x\r\n\r\nB\r\n", semicolons, {"Nom", "Club"}, {{"A", "x"}, {"B", ""}}},
        {"Nom\t\"N°\nlicence\"\r\n\"DUPONT\r\nMARTIN\"\t7\r\n\"\"\"Les Loups\"\" \"\t8\r\n\"K1\" D\t \r\n \t ",
            PasteRules(),
            {"Nom", "N° licence"},
            {{"DUPONT MARTIN", "7"}, {"\"Les Loups\" ", "8"}, {"\"K1\" D", " "}}},
        {"a\tb\rc\t\td\n", all, {"", "", ""}, {{"a", "b", ""}, {"c", "", "d"}, {"", "", ""}}},
    };
    for (const auto& c : cases) {
        const PastedTable table = CutPastedText(c.text, c.rules);
        EXPECT_EQ(table.titles, c.titles) << c.text;
        EXPECT_EQ(table.lines, c.lines) << c.text;
    }
}
