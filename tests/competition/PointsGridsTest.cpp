#include "competition/PointsGrids.h"
#include "competition/Stored.h"
#include <gtest/gtest.h>

namespace {

/// The grids A of an old season, then A and B of the current one; a challenge counts by A, another by B.
struct Grids : Database {
    explicit Grids(CSqlDriver::Code engine = CSqlDriver::Sqlite) : Database(engine)
    {
        for (const auto& [season, code, points] : {std::tuple("2005", "A", 1), {"2009", "A", 10}, {"2009", "B", 20}}) {
            const Values key = {{"Code_activite", "CHA-CMB"}, {"Code_entite", "QZV"}, {"Code_saison", season}};
            Insert("Grille_Point_Place", key, {{"Code", code}});
            Insert("Place_Valeur", key, {{"Code_grille", code}, {"Place", 1}, {"Point", points}});
        }
        for (const char* code : {"A", "B"})
            Insert(
                "Epreuve", {{"Id_evenement", Insert("Evenement", {{"Code_activite", "CHA-CMB"}})}, {"Reserve1", code}});
    }
    QString State()
    {
        return Stored(*this, "Select Code_grille, Point From Place_Valeur Order By Point") + " / " +
               Stored(*this, "Select Reserve1 From Epreuve Order By Id");
    }
};

}

static void Rename(CSqlDriver::Code engine)
{
    Grids database(engine);
    PointsGrids points(database.base);
    const auto save = [&] { return !points.Complete() && points.Save(); };
    points.grids.SetCellString(0, "Code", "OLD"); // by which no challenge counts
    EXPECT_TRUE(save());
    EXPECT_EQ(database.State(), "OLD|1; A|10; B|20 / A; B");

    points.grids.SetCellString(1, "Code", "B");
    EXPECT_EQ(points.Complete().value().text, "Une autre grille porte déjà le code B !");
    points.grids.SetCellString(2, "Code", "A");
    EXPECT_TRUE(save());
    EXPECT_EQ(database.State(), "OLD|1; B|10; A|20 / B; A");
}

TEST(PointsGrids, ChallengesFollowTheirGrid) { Rename(CSqlDriver::Sqlite); }
TEST(MySqlPointsGrids, ChallengesFollowTheirGrid) { Rename(CSqlDriver::MySql); }

TEST(PointsGrids, PlacesStayWithTheirGrid)
{
    Grids database;
    PointsGrids points(database.base);
    points.Show(2);
    points.places.SetCellInt(0, "Point", 25);
    points.grids.OrderBy("Code Desc, Code_saison");
    points.Show(2);
    points.places.SetCellInt(0, "Point", 15);
    EXPECT_TRUE(!points.Complete() && points.Save());
    EXPECT_EQ(database.State(), "A|1; A|15; B|25 / A; B");

    points.grids.SetCellString(0, "Code", "A"); // not saved: it is B that goes
    EXPECT_TRUE(points.Remove(0));
    EXPECT_EQ(database.State(), "A|1; A|15 / A; B");
}
