#include "results/RunWriters.h"
#include "Fixture.h"
#include "Notices.h"
#include "results/RunRows.h"
#include "results/SpreadPenalty.h"

static void WriteOnlyTheirOwnColumns(CSqlDriver::Code engine)
{
    Database database(engine);
    CSqlDriver& driver = database.driver;
    const BoatRun key{database.AddCompetition(), "L'EAU", 2};
    const auto change = [&](int position, char penalty, int length) {
        return ChangeRunPenalties(driver, key, length, [=](QString& text) { text[position] = penalty; });
    };
    EXPECT_FALSE(RunRowExists(driver, key));
    EXPECT_EQ(change(2, '5', 5), "  5  ");
    EXPECT_TRUE(RunRowExists(driver, key));
    EXPECT_TRUE(UpdateRunColumns(driver, key, "Rang = 7"));
    EXPECT_EQ(change(0, '2', 5), "2 5  ");
    EXPECT_EQ(change(2, ' ', 3), "2    ");
    EXPECT_TRUE(UpdateRunPenalties(driver, key, "02050"));
    EXPECT_EQ(driver.SelectString("Select Rang || Penalite From Resultat_Manche"), "702050");

    for (const auto& [point, time] : {std::pair(1, 40000), {2, 70000}, {1, 41000}})
        EXPECT_TRUE(UpdateInterTime(driver, key, point, time));
    EXPECT_EQ(driver.SelectInt("Select Sum(Tps_chrono) From Resultat_Inter"), 111000);
}

TEST(RunWriters, WriteOnlyTheirOwnColumns) { WriteOnlyTheirOwnColumns(CSqlDriver::Sqlite); }
TEST(MySqlRunWriters, WriteOnlyTheirOwnColumns) { WriteOnlyTheirOwnColumns(CSqlDriver::MySql); }

TEST(RunWriters, FollowABoatThatGotALicenceMeanwhile)
{
    Database database;
    const int competition = database.AddCompetition();
    for (const auto& [boat, bib] : {std::pair("K1H100030", 48), {"EXT2", 49}, {"EXT3", 50}, {"EXT4", 50}})
        database.AddBoat(boat, bib);
    for (const auto& [known, bib, now] : {std::tuple("EXT1", 48, "K1H100030"),
             {"EXT2", 48, "EXT2"},
             {"EXT1", 50, "EXT1"}, // who of the two?
             {"EXT1", 0, "EXT1"}})
        EXPECT_EQ(FollowBoat(database.driver, {competition, known, 1}, bib).boat, now) << known << ' ' << bib;
}

// More than one statement takes, of whom the server knows every second one already.
static void WriteManyBoatsTogether(CSqlDriver::Code engine)
{
    constexpr int count = 250;
    Database database(engine);
    CSqlDriver& driver = database.driver;
    const int competition = database.AddCompetition();
    BoatCodes boats;
    for (int bib = 1; bib <= count; ++bib) {
        boats[bib] = QString("L'EAU%1").arg(bib);
        database.AddBoat(boats[bib], bib);
        if (bib % 2) database.AddRun(boats[bib], 2, {{"Tps_chrono", 1000 * bib}, {"Penalite", "02"}, {"Rang", bib}});
    }
    boats[7] = "EXT7"; // as it was known before it got its licence

    Transaction transaction(driver);
    RunRows rows(driver, competition, 2, boats);
    EXPECT_EQ(rows.GetTime(7).time, 7000);
    for (int bib = 1; bib <= count; ++bib) {
        rows.SetTime(bib, {1, true});
        rows.SetTime(bib, {1000 * bib, bib == 7});
        rows.SetSplit(bib, 1, 500 * bib);
        if (bib % 50 == 0) rows.SetPenalties(bib, rows.GetPenalties(bib) + "50");
    }
    EXPECT_TRUE(rows.Write() && transaction.Commit());
    for (const auto& [query, expected] : {std::pair("Count(*) From Resultat_Manche Where Code_manche = 2", count),
             {"Count(*) From Resultat_Manche m, Resultat r Where m.Code_coureur = r.Code_coureur And "
              "m.Tps_chrono = 1000 * Dossard",
                 count},
             {"Count(*) From Resultat_Inter i, Resultat r Where i.Code_coureur = r.Code_coureur And "
              "i.Tps_chrono = 500 * Dossard And Code_inter = 1",
                 count},
             {"Dossard From Resultat r, Resultat_Manche m Where m.Code_coureur = r.Code_coureur And "
              "Modif_manuel = 'X'",
                 7},
             {"Count(*) From Resultat_Manche Where Penalite = '50'", 5},
             {"Count(*) From Resultat_Manche Where Penalite = '02' And Rang > 0", count / 2}})
        EXPECT_EQ(driver.SelectInt(QString("Select ") + query), expected) << query;
}

TEST(RunRows, WriteManyBoatsTogether) { WriteManyBoatsTogether(CSqlDriver::Sqlite); }
TEST(MySqlRunRows, WriteManyBoatsTogether) { WriteManyBoatsTogether(CSqlDriver::MySql); }

TEST(SpreadPenalty, FitsTheGatesOrIsRefused)
{
    const struct {
        int total, nbGates, nbBoats;
        const char* text;
    } cases[] = {
        {54, 3, 1, "522"},
        {4, 5, 1, "22000"},
        {104, 5, 1, "55220"},
        {58, 2, 3, "522220"},
        {58, 3, 1, "refused"},
        {51, 3, 1, "refused"},
        {-2, 3, 1, "refused"},
    };
    for (const auto& c : cases) EXPECT_EQ(SpreadPenalty(c.total, c.nbGates, c.nbBoats).value_or("refused"), c.text);
}
