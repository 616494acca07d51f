#include "editions/slalom/ClubChallenge.h"
#include "core/Folders.h"
#include "Desk.h"
#include "Fixture.h"

namespace {

struct Challenge : Database {
    explicit Challenge(CSqlDriver::Code engine = CSqlDriver::Sqlite) : Database(engine)
    {
        AddCompetition("SLA", 2, 0);
        for (int bib = 0;
            const char* club : {"CK Lyon", "CK Lyon 2", "L'Isle Eaux Vives", "Pau 2", "Sans points", ""}) {
            ++bib;
            AddBoat("C" + QString::number(bib), bib, "CLUB", {{"Club", club}});
        }
        AddCompetition("SLA", 2, 0);
        SaveFile(HomeFolder() + "EDITION.INI",
            "[SLALOM_CLUB_GENERATION_INDIVIDUEL]\nCourse_destination=1\n[SLALOM_CLUB_GENERATION_EQUIPE]\nCourse_"
            "destination=1\n");
    }
    void Add(const QString& club, std::vector<int> times, const char* category = "Kayak")
    {
        const QString code = QString::number(++nbBoats + 100);
        AddBoat(code, nbBoats, category, {{"Club", club}, {"Categorie", category}});
        for (int run = 0; int time : times) AddRun(code, ++run, {{"Tps_chrono", time}});
    }
    QString Generate(const QString& kind) // the points by bib
    {
        CSqlTableChrono results;
        results.LoadEveryBoat(base);
        GenerateClubChallenge(results, "SLALOM_CLUB_GENERATION_" + kind);
        results.OrderBy("Dossard");
        QStringList points;
        for (int row = 0; row < results.GetNbRows(); ++row) points << results.GetCell(row, "Pts");
        return points.join(' ');
    }
    QString Stored()
    {
        const auto rows = driver.SelectTable(
            "Select Code_coureur, Code_manche, Pts From Resultat_Manche Where Code_evenement = 1 Order By 2, 1");
        QStringList texts;
        for (int row = 0; row < rows->GetNbRows(); ++row)
            texts << QString("%1/%2=%3")
                         .arg(rows->GetCell(row, 0), rows->GetCell(row, 1))
                         .arg(rows->GetCellDouble(row, 2));
        return texts.join(' ');
    }
    OwnHome home;
    int nbBoats = 0;
};

void ExpectSumsOfClubs(CSqlDriver::Code engine)
{
    Challenge race(engine);
    race.Add("CK Lyon", {60000});
    race.Add("CK Lyon 2", {61000});
    race.Add("L'Isle", {61000});
    race.Add("ck lyon", {62000});
    race.Add("L'Îsle", {ChronoAbandon});
    race.Add("Pau 2", {ChronoDisqualified});
    race.Add("CK Lyon", {ChronoAbsent});
    race.Add("", {62000}, "Patrouille");
    EXPECT_EQ(race.Generate("INDIVIDUEL"), "42 41 41 39 1 0 0 42");
    EXPECT_EQ(race.Generate("EQUIPE"), "42 39 39 33 3 0 0 42");
    race.Generate("EQUIPE");
    EXPECT_EQ(
        race.Stored(), "C1/1=75 C2/1=39 C3/1=42 C4/1=0 C5/1=0 C6/1=0 C1/2=81 C2/2=41 C3/2=42 C4/2=0 C5/2=0 C6/2=0");
}

}

TEST(ClubChallenge, StoresTheSumOfEachClub) { ExpectSumsOfClubs(CSqlDriver::Sqlite); }
TEST(MySqlClubChallenge, StoresTheSumOfEachClub) { ExpectSumsOfClubs(CSqlDriver::MySql); }

TEST(ClubChallenge, WhoCapsizedHasThePointsOfAnAbandon)
{
    Challenge race;
    for (const int time : {60000, 61000, int(ChronoCapsized), int(ChronoAbandon)}) race.Add("CK Lyon", {time});
    EXPECT_EQ(race.Generate("INDIVIDUEL"), "42 41 1 1");
    EXPECT_EQ(race.Generate("EQUIPE"), "42 39 3 3");
}

TEST(ClubChallenge, WhoArrivesLastOfManyCostsHisClubNothing)
{
    Challenge race;
    for (int place = 1; place <= 16; ++place) race.Add("CK Lyon", {60000 + 1000 * place});
    EXPECT_EQ(race.Generate("EQUIPE"), "42 39 36 33 30 27 24 21 18 15 12 9 6 3 3 3");
}

TEST(ClubChallenge, WhoRanOnceGetsNothingOnceOthersOfTheCategoryRanTwice)
{
    Challenge race;
    race.Add("CK Lyon", {50000});
    race.Add("CK Lyon", {60000, 61000});
    race.Add("CK Lyon", {62000, 61000});
    race.Add("CK Lyon", {70000}, "Patrouille"); // their second run is still to come
    EXPECT_EQ(race.Generate("INDIVIDUEL"), "0 42 41 42");
    race.driver.Execute("Update Epreuve Set Calcul_Total = 'M'");
    EXPECT_EQ(race.Generate("INDIVIDUEL"), "0 41 40 42");
}

TEST(ClubChallenge, WhoCameFurtherIsAheadWithAFinalOrRounds)
{
    for (const char* kind :
        {"Update Evenement Set Type_course = 'Finale'", "Update Epreuve Set Id_discipline = 'KOSYSTEM'"}) {
        Challenge race;
        race.driver.Execute(kind);
        race.driver.Execute("Update Epreuve Set Calcul_Total = 'M'");
        race.Insert("Epreuve_Manche_Categorie_Qualifie",
            {{"Code_epreuve", 2}, {"Code_manche", 2}, {"Code_categorie", "Kayak"}, {"Nombre_qualifie", 2}});
        race.Add("CK Lyon", {60000, 71000});
        race.Add("CK Lyon", {61000, 70000});
        race.Add("Pau 2", {62000});
        race.Add("Pau 2", {63000});
        race.base.SelectEvenement(2);
        EXPECT_EQ(race.Generate("INDIVIDUEL"), "41 42 40 39") << kind;
    }
}

TEST(ClubChallenge, CategoriesWithoutALabelAreRankedApart)
{
    Challenge race;
    race.Add("CK Lyon", {60000}, "OPEN");
    race.Add("CK Lyon", {70000}, "LOISIR");
    race.driver.Execute("Update Resultat Set Categorie = Null");
    EXPECT_EQ(race.Generate("INDIVIDUEL"), "42 42");
}

TEST(ClubChallenge, ACategoryIsOneHoweverItsBoatsCame)
{
    Challenge race;
    race.Add("CK Lyon", {60000}, "Loisir"); // pasted
    race.Add("CK Lyon", {61000}, "LOISIR");
    race.Add("CK Lyon", {62000}, "Loisir"); // by hand
    race.driver.Execute("Update Resultat Set Categorie = Null Where Dossard = 3");
    EXPECT_EQ(race.Generate("INDIVIDUEL"), "42 41 40");
}

TEST(ClubChallenge, AClubThatWasOnlyInAnotherRaceGetsNothing)
{
    Challenge race;
    race.Add("CK Lyon", {60000});
    race.Generate("INDIVIDUEL");
    race.Generate("EQUIPE");
    EXPECT_EQ(race.driver.SelectInt("Select Pts From Resultat Where Code_coureur = 'C1'"), 84);
    race.driver.Execute("Update Resultat Set Club = 'Pau 2' Where Code_evenement = 2");
    race.Generate("INDIVIDUEL");
    EXPECT_EQ(race.Stored(), "C1/1=42 C2/1=0 C3/1=0 C4/1=0 C5/1=0 C6/1=0 C1/2=0 C2/2=0 C3/2=0 C4/2=42 C5/2=0 C6/2=0");
}

TEST(ClubChallenge, AClubIsOneWithAndWithoutABlank)
{
    Challenge race;
    for (const char* club : {"CKLyon", "CK Lyon", "Pau2", "CKL"}) race.Add(club, {60000});
    WillBeTold("CKL");
    race.Generate("INDIVIDUEL");
    EXPECT_EQ(race.Stored(), "C1/2=84 C2/2=0 C3/2=0 C4/2=42 C5/2=0 C6/2=0");
}

TEST(ClubChallenge, AClubNeverTakesTheEntryOfAnother)
{
    Challenge race;
    race.Add("Pau", {60000});
    race.Add("Pau 2", {61000});
    race.Add("%", {62000});
    WillBeTold("%, PAU");
    race.Generate("INDIVIDUEL");
    EXPECT_EQ(race.Stored(), "C1/2=0 C2/2=0 C3/2=0 C4/2=41 C5/2=0 C6/2=0");
}

TEST(ClubChallenge, TellsWhatIsNotStoredAndStoresNoHalf)
{
    Challenge race;
    race.Add("CK Lyon", {60000});
    race.Add("Pau 2", {61000});
    race.driver.Execute("Create Trigger Refusal Before Insert On Resultat_Manche When New.Code_coureur = 'C4' "
                        "Begin Select Raise(Abort, 'plein'); End");
    WillBeTold("plein");
    WillBeTold("n'ont pas pu être enregistrés");
    race.Generate("INDIVIDUEL");
    EXPECT_EQ(race.Stored(), "");

    QFile::remove(HomeFolder() + "EDITION.INI");
    WillBeTold("Course_destination de la section [SLALOM_CLUB_GENERATION_EQUIPE] du fichier");
    EXPECT_TRUE(Desk().Print(race.base, "SLALOM_CLUB_GENERATION_EQUIPE"));
}

TEST(ClubChallenge, GeneratingInTheChallengeItselfKeepsItsPoints)
{
    Challenge race;
    race.Add("CK Lyon", {60000});
    race.Generate("INDIVIDUEL");
    race.base.SelectEvenement(1);
    WillBeTold("depuis une course");
    race.Generate("INDIVIDUEL");
    EXPECT_EQ(race.Stored(), "C1/2=42 C2/2=0 C3/2=0 C4/2=0 C5/2=0 C6/2=0");
}

TEST(ClubChallenge, RanksTheClubsByTheirPoints)
{
    Challenge race;
    race.base.SelectEvenement(1);
    race.AddRun("C1", 1, {{"Pts", 42}});
    race.AddRun("C1", 2, {{"Pts", 8}});
    race.AddRun("C2", 2, {{"Pts", 50}});
    race.AddRun("C3", 2, {{"Pts", -2}});
    race.AddRun("C4", 1, {{"Pts", 120}});
    const auto standings = [&](const QString& kind) {
        const auto printed = Desk().Print(race.base, "SLALOM_CLUB_EDITION_" + kind);
        ExpectGoodPages(printed->document, "Clubs-" + kind);
        return BodyOf(printed->document).join(", ");
    };
    EXPECT_EQ(standings("TOTAL"),
        "1|Pau 2|120|120, 2|CK Lyon|8|42|50, 2|CK Lyon 2|50|50, 4|L'Isle Eaux Vives|-2|-2, Sans points");
    EXPECT_TRUE(standings("EQUIPE").startsWith("1|Pau 2|120, 2|CK Lyon|42, CK Lyon 2,"));
    EXPECT_TRUE(standings("INDIVIDUEL").startsWith("1|CK Lyon 2|50, 2|CK Lyon|8, 3|"));
}
