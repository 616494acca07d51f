#include "data/AsStored.h"
#include "Fixture.h"
#include "Notices.h"

class Base : public testing::TestWithParam<CSqlDriver::Code> {
protected:
    Database database{GetParam()};
    CBase& base = database.base;
    CSqlDriver& driver = database.driver;
};

INSTANTIATE_TEST_SUITE_P(Sqlite, Base, testing::Values(CSqlDriver::Sqlite));
INSTANTIATE_TEST_SUITE_P(MySql, Base, testing::Values(CSqlDriver::MySql));

TEST_P(Base, KnowsTheCurrentRace)
{
    const struct {
        const char *activity, *gates;
        int expectedRuns, expectedGates;
    } cases[] = {
        {"SLA", "18", 3, 18},
        {"SLA", "null", 3, 20},
        {"DES", "18", 3, 0},
    };
    EXPECT_EQ(base.GetIdEvenement(), -1);
    for (const auto& c : cases) {
        const int competition = database.AddCompetition(c.activity, 3);
        database.driver.Execute("Update Epreuve Set Nombre_de_penalite = " + QString(c.gates));
        base.InitCurrentEvent();
        EXPECT_EQ(base.GetIdEvenement(), competition);
        EXPECT_EQ(base.GetIdEpreuve(), base.GetFirstEpreuveId(competition));
        EXPECT_EQ(base.GetTable("Epreuve_Manche")->GetNbRows(), 3);
        EXPECT_EQ(base.nbRuns, c.expectedRuns);
        EXPECT_EQ(base.nbGates, c.expectedGates);
        EXPECT_EQ(base.nbBoats, 1);
    }

    database.driver.Execute("Delete From Epreuve");
    base.InitCurrentEvent();
    EXPECT_EQ(base.GetIdEpreuve(), -1);
    EXPECT_EQ(base.GetTable("Epreuve_Manche")->GetNbRows(), 0);
    EXPECT_EQ(base.nbRuns, 2);
}

TEST(AsStored, ACompetitionStaysKnownWhileTheDatabaseIsAway)
{
    Database database;
    database.AddCompetition("SLA");
    const Absence absence(database);
    const auto name = [&] { return AsStored(database.base).GetTableRecord("Evenement")->GetString("Nom"); };
    database.driver.Execute("Update Evenement Set Nom = 'Coupe du lac'");
    absence.AtEachRead([&] { EXPECT_EQ(name(), "Coupe du lac"); }, [&] { EXPECT_EQ(name(), "Coupe"); });
}

TEST_P(Base, FindsLabelsAndPeople)
{
    const int competition = database.AddCompetition();
    EXPECT_EQ(base.GetCategorieLibelle("K1HS"), QString("Kayak Monoplace Homme Senior"));
    EXPECT_EQ(base.GetAgeLibelle("?"), QString());
    EXPECT_EQ(base.GetPagaieLabel("PAGBL"), QString("Bleue"));
    EXPECT_EQ(base.GetTable("Fonction")->GetCell(0, "Code"), QString("ORGA"));

    database.Insert("Evenement_Intervenant",
        {{"Code_evenement", competition}, {"Numero", 1}, {"Code_fonction", "JUGEA"}, {"Identite", "Jeanne d'Arc"}});
    base.LoadEpreuves();
    EXPECT_EQ(base.GetChiefJudgeName(), QString("Jeanne d'Arc"));
    EXPECT_EQ(base.GetOrganiserName(), QString());

    database.AddBoat("l'eau", 1);
    EXPECT_TRUE(base.RenameCoureur("Resultat", competition, "l'eau", "EXT9"));
    EXPECT_TRUE(base.SelectResultat(competition, "EXT9"));
    EXPECT_EQ(base.GetMaxExtNumber(), 9);
    database.AddBoat("EXT10", 2);
    EXPECT_EQ(base.GetMaxExtNumber(), 10);
    EXPECT_TRUE(base.DeleteCoureurRows("Resultat", competition, "EXT10"));
    EXPECT_EQ(base.GetMaxExtNumber(), 9);
    database.AddRun("EXT10", 1, {{"Tps_chrono", 60000}});
    EXPECT_EQ(base.GetMaxExtNumber(), 10);
}

TEST_P(Base, KeepsParameters)
{
    const int competition = database.AddCompetition(), race = base.GetIdEpreuve();
    EXPECT_EQ(base.GetParamInt("Nb", 7), 7);
    EXPECT_TRUE(base.SetParam("Nb", "12 bateaux"));
    EXPECT_TRUE(base.SaveParametres(competition, race));
    EXPECT_TRUE(base.SetParam("Lieu", "l'Isle"));
    EXPECT_TRUE(base.SaveParametres(competition, race));
    EXPECT_EQ(base.LoadEventRaceTable("Evenement_Parametre", competition, race), 2);
    EXPECT_EQ(base.GetParamInt("Nb"), 12);
    EXPECT_EQ(base.GetParam("Lieu"), QString("l'Isle"));
    EXPECT_EQ(base.LoadEventRaceTable("Absent", competition, race), -1);
}

TEST_P(Base, ReadsFreestyleLevels)
{
    const int competition = database.AddCompetition("FRE", 1);
    const auto addLevel = [&](int level, int runs, int boats, int qualified, int type) {
        database.Insert("Epreuve_Freestyle_Categorie",
            {{"Id_evenement", competition},
                {"Code_categorie", "K1HS"},
                {"Code_manche", level},
                {"Nb_runs", runs},
                {"Bateau_par_poule", boats},
                {"Nb_qualifies", qualified},
                {"Type_resultat", type}});
    };
    EXPECT_EQ(base.GetFreestyleNbRuns(1), 1);
    EXPECT_EQ(base.GetFreestyleNbRuns(4), -1);
    addLevel(4, 2, 5, 10, 0);
    addLevel(2, 3, 5, 6, 0);
    addLevel(1, 9, 9, 0, 1);
    base.LoadEpreuves();
    EXPECT_EQ(base.GetNextFreestyleLevel("K1HS", 1), 2);
    EXPECT_EQ(base.GetNextFreestyleLevel("K1HS", 4), 0);
    EXPECT_EQ(base.GetFreestyleLevelRuns("K1HS", 1), 5);
    EXPECT_EQ(base.GetFreestyleLevelRuns("K1HS", 4), 2);
    EXPECT_EQ(base.GetFreestyleLevelRuns("C1DS", 1), 1);
    EXPECT_EQ(base.GetFreestyleBoatsPerPool("K1HS", 1), 6);
    EXPECT_EQ(base.GetFreestyleNbRuns(1), 5);
    EXPECT_EQ(base.GetFreestyleNbRuns(2), 3);

    database.AddBoat("A", 1);
    EXPECT_FALSE(base.HasFreestyleResults("K1HS", 2));
    database.Insert("Resultat_Manche_Run",
        {{"Code_evenement", competition},
            {"Code_coureur", "A"},
            {"Code_manche", 2},
            {"Code_run", 1},
            {"Total_freestyle", 120}});
    EXPECT_TRUE(base.HasFreestyleResults("K1HS", 2));
}

TEST_P(Base, TellsGaps)
{
    CSqlTable ranked;
    ranked.AddColumn({CSqlLong(), "Dossard"});
    ranked.AddColumn({CSqlChrono(), "Tps"});
    ranked.AddColumn({CSqlChrono(), "Tps_inter1"});
    ranked.SetNbRows(2);
    for (int row = 0; row < 2; ++row) {
        ranked.SetCellInt(row, "Dossard", 10 + row);
        ranked.SetCellInt(row, "Tps", 90000 + row * 1050);
        ranked.SetCellInt(row, "Tps_inter1", 30000);
    }
    EXPECT_EQ(CBase::GetDeviationTime(ranked, 11, 0, 91050), QString("+1.05"));
    EXPECT_EQ(CBase::GetDeviationTime(ranked, 10, 0, 90000), QString("-1.05"));
    EXPECT_EQ(CBase::GetDeviationTime(ranked, 11, 2, 91050), QString());
    EXPECT_EQ(CBase::GetDeviationInter(ranked, 11, 1, 30000), QString("+0.00"));
    ranked.SetNbRows(1);
    EXPECT_EQ(CBase::GetDeviationTime(ranked, 10, 0, 90000), QString());
}

TEST(Handicap, GivesTheBestCorrectedTime)
{
    CSqlTable table;
    table.AddColumn({CSqlChrono(), "Tps"});
    table.AddColumn({CSqlDouble(), "Handicap"});
    table.AddColumn({CSqlChrono(), "Base"});
    table.SetNbRows(4);
    const double rows[][2] = {{100000, 10}, {90000, -100}, {90000, 0}, {-500, 0}};
    for (int row = 0; row < 4; ++row) {
        table.SetCellInt(row, "Tps", int(rows[row][0]));
        table.SetCellDouble(row, "Handicap", rows[row][1]);
    }
    int best = -1;
    EXPECT_EQ(CBase::ComputeHandicapBase(table, best), 90000);
    EXPECT_EQ(best, 2);
    EXPECT_EQ(table.GetCellInt(0, "Base"), 90909);
    EXPECT_EQ(table.GetCellInt(1, "Base"), 0);
}

TEST_P(Base, CopiesACompetitionOrNothing)
{
    const int source = database.AddCompetition("FRE", 2);
    database.AddBoat("A", 1);
    database.AddRun("A", 1, {{"Tps_chrono", 62450}});
    database.Insert("Resultat_Manche_Run",
        {{"Code_evenement", source}, {"Code_coureur", "A"}, {"Code_manche", 1}, {"Code_run", 1}});
    const auto count = [&](const QString& table, int competition) {
        return driver.SelectInt(
            QString("Select Count(*) From %1 Where Code_evenement = %2").arg(table).arg(competition));
    };

    driver.Execute(QString("Insert Into Resultat_Notation Values (%1, 'A', 1, 1, 1, 6.5, null, null)").arg(source));
    const int bare = base.DuplicateEvenement(source, false);
    EXPECT_EQ(base.GetIdEvenement(), bare);
    EXPECT_EQ(base.GetTable("Epreuve_Manche")->GetNbRows(), 2);
    EXPECT_EQ(count("Resultat", bare), 0);
    const int full = base.DuplicateEvenement(source, true);
    for (const char* table : {"Resultat", "Resultat_Manche", "Resultat_Manche_Run", "Resultat_Notation"}) {
        EXPECT_EQ(count(table, full), 1) << table;
        EXPECT_EQ(count(table, source), 1) << table;
    }

    // The next number is already in use by a result that nobody deleted.
    database.Insert("Resultat", {{"Code_evenement", full + 1}, {"Code_coureur", "A"}});
    EXPECT_EQ(base.DuplicateEvenement(source, true), -1);
    EXPECT_EQ(TakeNotices().size(), 1);
    EXPECT_EQ(base.GetIdEvenement(), full);
    EXPECT_FALSE(base.SelectEvenement(full + 1));
    EXPECT_EQ(driver.GetTransactionLevel(), 0);
}

TEST_P(Base, OnlyACopyWithItsResultsIsStillARaceByRounds)
{
    const int source = database.AddCompetition("DES", 1);
    driver.Execute("Update Epreuve Set Id_discipline = 'KOSYSTEM', Nombre_de_manche = 3"); // as the rounds left it
    for (const auto& [withResults, discipline, runs] : {std::tuple(false, "", 1), {true, "KOSYSTEM", 3}}) {
        EXPECT_GT(base.DuplicateEvenement(source, withResults), source);
        EXPECT_EQ(base.GetIdDiscipline(), discipline);
        EXPECT_EQ(base.GetTableRecord("Epreuve")->GetLong("Nombre_de_manche"), runs);
    }
}
