#include "competition/BibDraw.h"
#include "Fixture.h"
#include <gtest/gtest.h>

static QString Bibs(const CSqlTable& boats)
{
    QStringList list;
    for (int row = 0; row < boats.GetNbRows(); ++row)
        list << boats.GetCell(row, "Code_coureur") + boats.GetCell(row, "Dossard");
    list.sort();
    return list.join(' ');
}

TEST(BibDraw, FollowsPointsAndLeavesMissingBibsOut)
{
    Database database;
    database.AddCompetition("SLA");
    database.AddBoat("a", 1, "K1HS", {{"Point", 5}, {"Bateau", "a"}});
    database.AddBoat("b", 2, "K1HS", {{"Point", 7}, {"Bateau", "b"}});
    database.AddBoat("c", 4, "K1HS", {{"Bateau", "c"}});
    database.AddBoat("d", 5, "K1HS", {{"Bateau", "d"}});
    database.AddBoat("e", 9, "EXX", {{"Bateau", "e"}});
    database.AddBoat("f", 10, "", {{"Bateau", "f"}});
    database.base.LoadEventTable("Resultat");
    CSqlTable& boats = *database.base.GetTable("Resultat");

    auto categories = ProposeCategories(boats, "SLA", false);
    ASSERT_EQ(categories.size(), 3u);
    EXPECT_EQ(categories[0].emptyBibs, 3);
    EXPECT_EQ(ProposeMissingBibs(boats, categories), std::vector{3});
    categories[0].emptyBibs = 0;
    EXPECT_TRUE(DrawBibs(database.base, boats, categories, {10, 2, {11, 17}}, Random(1)));
    EXPECT_EQ(Bibs(boats), "a14 b13 c10 d12 e18 f21");
    categories[0].order = categories[1].order;
    EXPECT_FALSE(DrawBibs(database.base, boats, categories, {}, Random(1)));
    EXPECT_EQ(Bibs(boats), "a14 b13 c10 d12 e18 f21");
    EXPECT_TRUE(DrawBibs(database.base, boats, ProposeCategories(boats, "SLA", false), {0, 0, {}}, Random(1)));
    EXPECT_EQ(Bibs(boats), "a4 b3 c1 d2 e8 f11"); // no boat gets 0
    for (const int row : {1, 2, 3}) boats.SetCellNull(row, "Dossard");
    DrawRemaining(boats, 3, RemainingOrder::List, Random(1), {6});
    EXPECT_EQ(Bibs(boats), "a4 b3 c5 d7 e8 f11"); // nor one that somebody wears
}
