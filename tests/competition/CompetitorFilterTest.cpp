#include "competition/CompetitorFilter.h"
#include "Fixture.h"
#include <gtest/gtest.h>

TEST(CompetitorFilter, CombinesCriteria)
{
    EXPECT_EQ(MakeFilter({{Criterion::Range, "Point", "10", "20"}, {Criterion::Equal, "Sexe", "F", {}}}),
        " Point >= 10 AND Point <= 20 And  Sexe = 'F' ");
    CSqlTable boats;
    boats.AddColumn({CSqlString(), "Sexe"});
    boats.AddColumn({CSqlString(), "Club"});
    for (const char* row : {"F|A", "F|L'ISLE", "M|A", "M|B"}) {
        const int at = boats.AddRow();
        boats.SetCellString(at, 0, QString(row).section('|', 0, 0));
        boats.SetCellString(at, 1, QString(row).section('|', 1));
    }
    const auto count = [&](const std::vector<Criterion>& criteria) {
        return boats.SelectRows(MakeFilter(criteria)).value_or(std::vector<int>(99)).size();
    };
    EXPECT_EQ(count({{Criterion::Equal, "Sexe", "F", {}}, {Criterion::List, "Club", "A, L'ISLE", {}}}), 2u);
    EXPECT_EQ(count({{Criterion::List, "Club", "A,B", {}}}), 3u);
}

TEST(CompetitorFilter, APartOfANameWillDo)
{
    const QStringList clubs{"CK Pau", "Pau", "Torcy CK", "Orléans"};
    for (const auto& [typed, names] : {std::pair("torcy", "Torcy CK"),
             {"pau", "Pau"},
             {"ck, orleans", "CK Pau, Torcy CK, Orléans"},
             {"Brest,", "Brest, "}})
        EXPECT_EQ(CompleteNames(typed, clubs), names);
}
