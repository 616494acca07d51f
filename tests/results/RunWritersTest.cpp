#include "results/RunWriters.h"
#include "Fixture.h"
#include "Notices.h"
#include "results/SpreadPenalty.h"

static void WriteOnlyTheirOwnColumns(CSqlDriver::Code engine)
{
    Database database(engine);
    CSqlDriver& driver = database.driver;
    const BoatRun key{database.AddCompetition(), "L'EAU", 2};
    EXPECT_FALSE(RunRowExists(driver, key));
    EXPECT_EQ(UpdateRunPenalty(driver, key, 2, 50, 5), "  5  ");
    EXPECT_TRUE(RunRowExists(driver, key));
    EXPECT_TRUE(UpdateRunTime(driver, key, 95310, true));
    EXPECT_EQ(UpdateRunPenalty(driver, key, 0, 2, 5), "2 5  ");
    EXPECT_EQ(UpdateRunPenalty(driver, key, 2, -1, 3), "2    ");
    EXPECT_EQ(UpdateRunPenalty(driver, key, 3, 0, 3), "2    ");
    EXPECT_TRUE(UpdateRunPenalties(driver, key, "02050"));
    EXPECT_EQ(driver.SelectString("Select Tps_chrono || Modif_manuel || Penalite From Resultat_Manche"), "95310X02050");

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
