#include "competition/FinalRace.h"
#include "Desk.h"
#include "editions/slalom/PointsLine.h"
#include "FullFreestyle.h"
#include "FullRace.h"
#include "results/Points.h"
#include "results/TimedBibs.h"

namespace {

struct SmallRace : Database {
    explicit SmallRace(const QString& activity = "SLA", int runs = 2, int gates = 0)
    {
        AddCompetition(activity, runs, gates);
    }
    void Add(int bib, const QString& category, std::vector<int> seconds = {}) // or a status
    {
        const QString code = "B" + QString::number(bib);
        AddBoat(code, bib, category);
        for (int run = 0; int time : seconds) AddRun(code, ++run, {{"Tps_chrono", time > 0 ? time * 1000 : time}});
    }
    QString Stored(const QString& column)
    {
        const auto rows = driver.SelectTable("Select " + column + " + 0 From Resultat Order By Dossard");
        QStringList values;
        for (int row = 0; row < rows->GetNbRows(); ++row) values << rows->GetCell(row, 0);
        return values.join(',');
    }
};

// The first cells of each line, without the headings.
QString Firsts(const std::unique_ptr<Printed>& printed, int count = 1)
{
    if (!printed) return "nothing";
    QStringList cells;
    for (const QString& line : BodyOf(printed->document))
        if (!line.contains(" = ")) cells << line.section('|', 0, count - 1);
    return cells.join(' ');
}

}

TEST(EditionDispatch, ACancelledPromptPrintsAndStoresNothing)
{
    SmallRace race;
    race.Add(1, "K1H", {60, 60});
    for (const auto& [code, cancels, asked] : {std::array{"SLALOM_DEPART_MANCHE", "run", "run"},
             {"SLALOM_DEPART_MANCHE", "criteria", "run criteria"},
             {"SLALOM_RESULTAT_MANCHE", "run", "criteria run"},
             {"SLALOM_RESULTAT_COURSE_OFFICIEL", "criteria", "criteria"}}) {
        Desk desk({.run = 2, .cancels = cancels});
        EXPECT_FALSE(desk.Print(race.base, code)) << code;
        EXPECT_EQ(desk.asked.join(' '), asked);
    }
    EXPECT_EQ(race.Stored("Clt"), "");
    EXPECT_EQ(race.base.currentRun, 1);
}

TEST(EditionDispatch, ProposesTheRunThatIsWantedNow)
{
    SmallRace race("SLA", 3);
    race.Add(1, "K1H");
    const auto proposed = [&](bool isInRun) {
        QStringList runs;
        for (const char* code : {"SLALOM_RESULTAT_MANCHE", "SLALOM_DEPART_MANCHE"}) {
            Desk desk({.cancels = "run", .isInRun = isInRun});
            desk.Print(race.base, code);
            runs << QString::number(desk.proposedRun);
        }
        return runs.join(' ');
    };
    EXPECT_EQ(proposed(false), "1 1");
    race.AddRun("B1", 1, {{"Tps_chrono", 60000}});
    race.base.currentRun = 3; // the list of competitions has opened it last
    EXPECT_EQ(proposed(false), "1 2");
    EXPECT_EQ(proposed(true), "3 2");
    race.AddRun("B1", 3, {{"Tps_chrono", 60000}});
    EXPECT_EQ(proposed(false), "3 3");
    race.driver.Execute("Update Evenement Set Type_course = 'Finale'");
    race.base.SelectEvenement(1);
    race.base.currentRun = 2;
    EXPECT_EQ(proposed(true), "2 3");
}

TEST(EditionDispatch, WithoutBoatsItSaysSoAndOpensNothing)
{
    SmallRace race;
    Desk desk({.condition = "Code_categorie = 'C2'"});
    WillAnswer("Aucun bateau à éditer.", "OK");
    EXPECT_FALSE(desk.Print(race.base, "SLALOM_RESULTAT_COURSE"));
    EXPECT_TRUE(desk.asked.isEmpty());
    race.Add(1, "K1H");
    for (const char* code : {"SLALOM_PARTICIPANT", "CHRONO_DEPART", "SLALOM_RESULTAT_QUALIF_FINALE"}) {
        WillAnswer("Aucun bateau à éditer.", "OK");
        EXPECT_FALSE(desk.Print(race.base, code));
    }
    EXPECT_EQ(desk.asked.join(' '), "criteria criteria criteria");
}

TEST(EditionDispatch, TheResultOfARunLeavesOutWhoHasNotRunIt)
{
    SmallRace race;
    race.Add(1, "K1H", {60});
    race.Add(2, "K1H", {61, 70});
    race.Add(3, "K1H", {62, 65});
    EXPECT_EQ(Firsts(Desk({.run = 2}).Print(race.base, "SLALOM_RESULTAT_MANCHE"), 2), "1|3 2|2");
}

TEST(EditionDispatch, ABoatWithAGateToBeJudgedIsInTheResultOfItsRun)
{
    SmallRace race("SLA", 1, 2);
    race.Add(1, "K1H", {50});
    race.Add(2, "K1H", {60});
    race.driver.Execute("Update Resultat_Manche Set Penalite = Case Code_coureur When 'B1' Then '0' Else '00' End");
    EXPECT_EQ(Firsts(Desk().Print(race.base, "SLALOM_RESULTAT_MANCHE"), 3), "1|2|B2 1|B1|50,00");
}

TEST(EditionDispatch, TheLoserOfAFinalByEliminationIsSecond)
{
    const KnownColumns columns;
    SmallRace race;
    race.driver.Execute("Update Epreuve Set Id_discipline = 'KOSYSTEM'");
    race.Add(1, "K1H", {60, 80});
    race.Add(2, "K1H", {61});
    race.Add(3, "K1H", {50, 81});
    race.Add(4, "K1H", {62});
    const auto printed = Desk().Print(race.base, "SLALOM_RESULTAT_COURSE");
    EXPECT_EQ(BodyOf(printed->document).join(" / "),
        "Catégorie = K1H / 1|1|B1|60,00|80,00|80,00 / 2|3|B3|50,00|81,00|81,00|1,00 / 3|2|B2|61,00|61,00 / "
        "4|4|B4|62,00|62,00");
    EXPECT_EQ(LinesOf(printed->document).filter("Provisoire").join(""), "");
    EXPECT_EQ(Firsts(Desk({.run = 2}).Print(race.base, "SLALOM_RESULTAT_MANCHE"), 2), "1|1 2|3");

    race.driver.Execute("Update Resultat_Manche Set Tps_chrono = -600 Where Code_coureur = 'B3' And Code_manche = 2");
    race.driver.Execute("Update Resultat_Manche Set Tps_chrono = -500 Where Code_coureur = 'B4'");
    EXPECT_EQ(BodyOf(Desk().Print(race.base, "SLALOM_RESULTAT_SCRATCH")->document).join(" / "),
        "1|1|B1|K1H|1|60,00|80,00|80,00 / 3|B3|K1H|50,00|Abs|Abs / 3|2|B2|K1H|3|61,00|61,00 / ABANDONS / "
        "4|B4|K1H|Abd|Abd");
}

TEST(EditionDispatch, GapsCountFromTheWinnerAlsoWhereTheRaceForTheThirdPlaceIsFaster)
{
    const KnownColumns columns;
    SmallRace race;
    race.driver.Execute("Update Epreuve Set Id_discipline = 'KOSYSTEM'");
    for (const auto& [bib, last] : {std::pair(1, 80), {2, 70}, {3, 81}, {4, 72}})
        race.Add(bib, "K1H", {60 + bib, last});
    int seq = 0;
    for (const auto& [round, bibs] : {std::pair(1, std::pair(1, 2)), {1, {3, 4}}, {2, {2, 4}}, {2, {1, 3}}})
        for (const int bib : {bibs.first, bibs.second}) {
            ++seq;
            race.Insert("Resultat_Chrono",
                {{"Code_evenement", 1},
                    {"Code_manche", round},
                    {"Seq", seq},
                    {"Origine", "D"},
                    {"Heure", 36000000 + (seq + 1) / 2 * 60000},
                    {"Dossard", bib}});
        }
    EXPECT_EQ(BodyOf(Desk().Print(race.base, "SLALOM_RESULTAT_COURSE")->document).join(" / "),
        "Catégorie = K1H / 1|1|B1|61,00|80,00|80,00 / 2|3|B3|63,00|81,00|81,00|1,00 / 3|2|B2|62,00|70,00|70,00 / "
        "4|4|B4|64,00|72,00|72,00");
}

// Of a race whose runs are added up.
TEST(EditionDispatch, WhatIsPinnedUpBeforeTheEndHasItsPlacesAndSaysSo)
{
    const KnownColumns columns;
    SmallRace race;
    const auto add = [&](int bib, std::vector<int> seconds) { race.Add(bib, "K1H", std::move(seconds)); };
    const auto shows = [&](const char* code, const QString& progress, const QString& body) {
        const auto printed = Desk().Print(race.base, code);
        const QStringList lines = LinesOf(printed->document);
        EXPECT_EQ(lines.contains(progress), !progress.isEmpty()) << code << " " << lines.join('\n').toStdString();
        EXPECT_EQ(lines.filter(QRegularExpression("^(Après|Provisoire)")).size(), progress.isEmpty() ? 0 : 1);
        EXPECT_EQ(BodyOf(printed->document).join(" / "), body) << code;
    };
    for (const auto& [bib, seconds] : {std::pair(1, 62), {2, 60}, {3, int(ChronoAbandon)}}) add(bib, {seconds});
    add(4, {});
    shows("SLALOM_RESULTAT_SCRATCH",
        "Provisoire, manche 1 : 3 / 4 bateaux",
        "1|2|B2|K1H|1|60,00|60,00 / 2|1|B1|K1H|2|62,00|62,00|2,00 / ABANDONS / 3|B3|K1H|Abd|Abd / NON PARTI / "
        "4|B4|K1H");
    shows("SLALOM_RESULTAT_MANCHE", // which leaves out the boat that makes it provisional
        "Provisoire : 3 / 4 bateaux",
        "Catégorie = K1H / 1|2|B2|60,00|60,00 / 2|1|B1|62,00|62,00|2,00 / 3|B3|Abd|Abd");
    race.AddRun("B4", 1, {{"Tps_chrono", 61000}});
    shows("SLALOM_RESULTAT_COURSE",
        "Après la manche 1",
        "Catégorie = K1H / 1|2|B2|60,00|60,00 / 2|4|B4|61,00|61,00|1,00 / 3|1|B1|62,00|62,00|2,00 / 3|B3|Abd|Abd");
    race.AddRun("B1", 2, {{"Tps_chrono", 60000}});
    shows("SLALOM_RESULTAT_SCRATCH",
        "Provisoire, manche 2 : 1 / 3 bateaux",
        "1|1|B1|K1H|1|62,00|60,00|122,00 / EN COURSE / 2|B2|K1H|60,00 / 4|B4|K1H|61,00 / ABANDONS / 3|B3|K1H|Abd|Abd");
    shows("CANOE_RESULTAT_COURSE_OFFICIEL_DEMI_FINALE",
        "",
        "Catégorie = K1H / 1|2|B2|60,00|60,00 / 2|4|B4|61,00|61,00 / 3|1|B1|62,00|62,00 / 3|B3|Abd|Abd");
    for (const char* boat : {"B2", "B4"}) race.AddRun(boat, 2, {{"Tps_chrono", 60000}});
    shows("SLALOM_RESULTAT_SCRATCH",
        "",
        "1|2|B2|K1H|1|60,00|60,00|120,00 / 2|4|B4|K1H|2|61,00|60,00|121,00|1,00 / 3|1|B1|K1H|3|62,00|60,00|122,00|2,00 "
        "/ "
        "ABANDONS / 3|B3|K1H|Abd|Abd");
}

TEST(EditionDispatch, ABoatThatFinishesWhileTheLayoutIsChangedIsInTheResult)
{
    SmallRace race("SLA", 1);
    race.Add(1, "K1H", {60});
    race.Add(2, "K1H");
    Printed printed;
    printed.options.editLayout = [&](ReportDefinition& layout, const CSqlTable&) {
        race.AddRun("B2", 1, {{"Tps_chrono", 50000}});
        layout.columns = {{"Cltc", 3, "Clt", "R"}, {"Dossard", 4, "Dos", "R"}};
        return true;
    };
    Desk desk;
    PrintEdition(race.base, "SLALOM_RESULTAT_COURSE", desk, printed.options);
    EXPECT_EQ(BodyOf(printed.document).last(2), (QStringList{"1|2", "2|1"}));
}

TEST(EditionDispatch, FreeBibsFollowTheBoatBeforeThemThroughTheSelection)
{
    for (const auto& [activity, code] : {std::pair("SLA", "SLALOM_DEPART_STARTER"), {"DES", "DES_DEPART_STARTER"}}) {
        SmallRace race(activity);
        for (int bib : {1, 2, 5}) race.Add(bib, "K1H");
        for (int bib : {6, 9}) race.Add(bib, "K1D");
        race.Add(90000, "C1");
        race.AddBoat("Twin", 2, "C1");
        const auto bibs = [&, code = code](const QString& categories) {
            return Firsts(Desk({.condition = "Code_categorie In " + categories}).Print(race.base, code));
        };
        EXPECT_EQ(bibs("('K1H')"), "1 2 3 4 5");
        EXPECT_EQ(bibs("('K1D','C1')"), "2 3 4 6 7 8 9 90000");
        for (const auto& [category, hour] : {std::pair("K1H", 10), {"K1D", 9}})
            race.Insert("Epreuve_Manche_Categorie",
                {{"Id", 1}, {"Code_manche", 1}, {"Code_critere", category}, {"Heure_depart", hour * 3600000}});
        EXPECT_EQ(bibs("('K1H','K1D')"), "6 7 8 9 1 2 3 4 5") << "the starter calls them in this order";
    }
}

TEST(EditionDispatch, AnOfficialResultStoresTheRanksOfTheWholeRace)
{
    SmallRace race("SLA", 1);
    race.Add(1, "K1H", {60});
    race.Add(2, "K1D", {70});
    race.Add(3, "K1D", {ChronoAbsent});
    race.Add(4, "K1D");
    Desk desk({.condition = "Code_categorie = 'K1D'"});
    EXPECT_EQ(Firsts(desk.Print(race.base, "CANOE_RESULTAT_COURSE_OFFICIEL_DEMI_FINALE"), 2), "1|2");
    EXPECT_EQ(race.Stored("Tps"), ",,-600,0");

    WillBeTold("Impossible de calculer les points");
    EXPECT_EQ(Firsts(desk.Print(race.base, "SLALOM_RESULTAT_COURSE_OFFICIEL"), 2), "1|2");
    EXPECT_EQ(race.Stored("Clt"), "1,2,-1,-1");
    EXPECT_EQ(race.Stored("Cltc"), "1,1,-1,-1");

    race.driver.Execute("Create Trigger Refusal Before Update On Resultat Begin Select Raise(Abort, 'plein'); End");
    for (const char* notice : {"Impossible de calculer les points", "plein", "n'a pas pu être enregistré"})
        WillBeTold(notice);
    desk.Print(race.base, "SLALOM_RESULTAT_COURSE_OFFICIEL");
}

TEST(EditionDispatch, WhatCouldNotBeReadWholeIsNeitherPrintedNorStored)
{
    SmallRace race("SLA", 1, 6);
    race.Add(1, "K1H", {60});
    race.Add(2, "K1H", {70});
    const Absence absence(race);
    for (const char* code : {"SLALOM_PARTICIPANT",
             "SLALOM_DEPART_MANCHE",
             "SLALOM_RESULTAT_MANCHE",
             "CANOE_RESULTAT_COURSE_OFFICIEL_DEMI_FINALE"}) {
        SCOPED_TRACE(code);
        Desk desk;
        const auto print = [&] { return desk.Print(race.base, code); };
        absence.AtEachRead([&] { EXPECT_TRUE(print()); },
            [&] {
                race.driver.Execute("Update Resultat Set Tps = 1");
                WillBeTold("La base de données n'a pas répondu. Rien n'a été édité");
                EXPECT_FALSE(print());
                EXPECT_EQ(race.Stored("Tps"), "1,1");
            });
    }
}

TEST(EditionDispatch, ASelectionChangesNobodysPlaceOrPoints)
{
    const auto numbersOf = [](const ReportDocument& document) { // names break where their column ends
        QStringList lines;
        for (const QString& line : LinesOf(document))
            lines << line.split('|').filter(QRegularExpression(R"(^[\d.,]+$)")).join('|');
        return lines;
    };
    const auto expectSameLines = [&](const CBase& base, const char* code) {
        const QStringList all = numbersOf(Desk().Print(base, code)->document);
        const QStringList some = numbersOf(Desk({.condition = "Club = 'Torrent Club'"}).Print(base, code)->document);
        EXPECT_LT(some.size(), all.size());
        for (const QString& line : some) EXPECT_TRUE(all.contains(line)) << code << ": " << qPrintable(line);
    };
    const FullRace slalom({.boats = 20});
    for (const char* code : {"SLALOM_RESULTAT_COURSE",
             "SLALOM_RESULTAT_MANCHE",
             "SLALOM_RESULTAT_COURSE_OFFICIEL",
             "SLALOM_RESULTAT_QUALIF_FINALE"})
        expectSameLines(slalom.base, code);
    const FullFreestyle freestyle({32, 1});
    for (const char* code : {"FRE_RESULTAT", "FRE_RESULTAT_POINTS"}) expectSameLines(freestyle.base, code);
}

TEST(EditionDispatch, ScratchPlacesAndGapsCountTheBoatsOnTheSheet)
{
    SmallRace race("SLA", 2);
    race.Add(1, "K1H", {60, 60});
    race.Add(2, "K1D", {70, 80});
    race.Add(3, "K1D", {75, 70});
    race.Add(4, "K1D", {75, 75});
    Printed printed;
    printed.options.editLayout = [&](ReportDefinition& layout, const CSqlTable&) {
        layout.columns.clear();
        for (const char* code : {"Clt", "Clt1", "Cltc", "Dossard", "@ECART_TOTAL", "@POURCENTAGE1", "@ECART_RUPTURE"})
            layout.columns.push_back({code, 6, code, "R"});
        return true;
    };
    Desk desk({.condition = "Dossard In (2, 4)"});
    PrintEdition(race.base, "SLALOM_RESULTAT_COURSE", desk, printed.options);
    EXPECT_EQ(BodyOf(printed.document).last(2), (QStringList{"1|1|2|2|100.0%", "1|2|2|4|107.1%|5,00"}));
}

TEST(EditionDispatch, AResultIsProvisionalAsLongAsItsCategoriesAre)
{
    SmallRace race("SLA", 1);
    race.Add(1, "K1H", {60});
    race.Add(2, "K1H");
    race.Add(3, "K1D", {70});
    race.Add(4, "C1");
    for (const auto& [condition, progress] : {std::pair("Dossard = 1", "Provisoire : 1 / 2 bateaux"),
             {"Dossard In (1, 3)", "Provisoire : 2 / 3 bateaux"},
             {"Code_categorie = 'K1D'", ""}}) {
        const auto printed = Desk({.condition = condition}).Print(race.base, "SLALOM_RESULTAT_COURSE");
        EXPECT_EQ(LinesOf(printed->document).filter("Provisoire").join(""), progress) << condition;
    }
}

// No key can make it absent any more. Who never had a bib may have raced as an unnamed boat.
TEST(EditionDispatch, ABoatWhoseBibAnotherOneHasIsNotAwaited)
{
    for (const char* discipline : {"", "KOSYSTEM"}) {
        SmallRace race("SLA", 1);
        race.driver.Execute(QString("Update Epreuve Set Id_discipline = '%1'").arg(discipline));
        race.Add(1, "K1H", {60});
        race.Add(2, "K1H");
        race.Add(3, "K1H", {61});
        const auto progress = [&] {
            const auto printed = Desk().Print(race.base, "SLALOM_RESULTAT_COURSE");
            return LinesOf(printed->document).filter("Provisoire").join("").section(" : ", 1);
        };
        const auto setBib = [&](const char* bib, const char* boat) {
            const QString change = QString("Update Resultat Set Dossard = %1 Where Code_coureur = '%2'").arg(bib, boat);
            EXPECT_TRUE(ChangeBibs(race.driver, 1, [&] { return race.driver.Execute(change); }));
        };
        setBib("null", "B2");
        EXPECT_EQ(progress(), "2 / 3 bateaux") << discipline;
        setBib("2", "B3");
        EXPECT_EQ(progress(), "") << discipline;
        race.AddBoat("Late", 0, "K1H");
        EXPECT_EQ(progress(), "3 / 4 bateaux") << discipline;
    }
}

TEST(EditionDispatch, SendsListsAndRunsTemplates)
{
    SmallRace race;
    for (int bib : {10, 9, 2}) race.Add(bib, bib == 9 ? "C1" : "K1H");
    Desk desk({.condition = "Code_categorie = 'K1H'"});
    WillAnswer("Fonction obsolete !", "OK");
    for (const char* code : {"CHRONO_DEPART",
             "PALMPILOT_DEPART",
             "RESULTAT_ARV_PODIUM",
             "CHA_ARV_CHALLENGE_CLUB",
             "CHA_ARV_CHALLENGE_NORDIC"})
        EXPECT_FALSE(desk.Print(race.base, code)) << code;
    EXPECT_EQ(desk.asked.join(" + "),
        "criteria + timer 2,10 + criteria + handhelds 2,10 + PODIUM.ARV() + CHALLENGE_CLUB.ARV(1,,) 10,2,9 + "
        "CHALLENGE_PAYSAGE.ARV(2,,) 10,2,9");
}

// ---- Finals

TEST(EditionDispatch, TheSecondRunOfAFinalIsForThoseWhoQualified)
{
    SmallRace race;
    for (int bib : {1, 2, 3}) race.Add(bib, "K1H", {70 - bib});
    race.driver.Execute("Update Evenement Set Type_course = 'Demi-Finale + Finale'");
    race.Insert("Epreuve_Manche_Categorie_Qualifie",
        {{"Code_epreuve", 1}, {"Code_manche", 2}, {"Code_categorie", "K1H"}, {"Nombre_qualifie", 2}});
    race.base.SelectEvenement(1);
    EXPECT_EQ(Firsts(Desk().Print(race.base, "SLALOM_DEPART_FINALE_DEMI_FINALE")).count(' '), 2);
    for (const char* code : {"SLALOM_DEPART_FINALE_FINALE", "SLALOM_DEPART_MANCHE", "SLALOM_RESULTAT_2FICHE"}) {
        const QString text = BodyOf(Desk({.run = 2}).Print(race.base, code)->document).join(' ');
        EXPECT_TRUE(!text.contains("B1") && text.contains("B2") && text.contains("B3")) << code;
    }
}

TEST(QualifFinale, RanksWhoIsNotInTheFinalBehindTheFinalistsOfTheirCategory)
{
    SmallRace race("SLA", 1);
    for (int bib = 0; int seconds : {60, 61, 62, 63, 63, 64, int(ChronoAbandon)}) race.Add(++bib, "K1H", {seconds});
    for (int bib : {11, 12}) race.Add(bib, "C1", {60 + bib});
    for (const auto& [category, count] : {std::pair("K1H", 3), {"C1", 1}})
        race.Insert("Epreuve_Manche_Categorie_Qualifie",
            {{"Code_epreuve", 1}, {"Code_manche", toFinal}, {"Code_categorie", category}, {"Nombre_qualifie", count}});
    const int final = MakeFinal(race.base, 1);
    race.driver.Execute(QString("Delete From Resultat Where Dossard = 2 And Code_evenement = %1").arg(final));
    race.AddBoat("B6", 6, "K1H"); // in his place
    race.base.SelectEvenement(final);
    EXPECT_EQ(LinesOf(Desk().Print(race.base, "SLALOM_RESULTAT_QUALIF_FINALE")->document).value(2), "Avant la finale");
    for (const auto& [boat, time] : {std::pair("B11", 80000), {"B6", 80000}, {"B1", 81000}, {"B3", 81000}})
        race.AddRun(boat, 1, {{"Tps_chrono", time}});

    const auto ranks = [&](const QString& condition = {}) {
        race.base.SelectEvenement(final);
        return Firsts(Desk({.condition = condition}).Print(race.base, "SLALOM_RESULTAT_QUALIF_FINALE"), 2);
    };
    race.base.SelectEvenement(final);
    EXPECT_EQ(Firsts(Desk().Print(race.base, "SLALOM_DEPART_STARTER")), "1 3 6 11") << "no bib between them is free";
    const QString all = "1|11 2|12 1|6 2|1 2|3 4|2 5|4 5|5";
    EXPECT_EQ(ranks(), all);
    EXPECT_EQ(LinesOf(Desk().Print(race.base, "SLALOM_RESULTAT_COURSE")->document)[0], "Coupe - Finale");
    EXPECT_EQ(ranks("Dossard > 3 And Code_categorie = 'K1H'"), "1|6 5|4 5|5");
    race.driver.Execute("Update Resultat_Qualif Set Code_categorie = 'k1 h', Categorie = 'Kayak' Where Dossard = 4");
    EXPECT_EQ(ranks(), all) << "as it came from another computer";
    race.driver.Execute("Delete From Resultat_Qualif");
    EXPECT_EQ(ranks(), "1|11 1|6 2|1 2|3");
    race.driver.Execute("Update Evenement Set Code_evt_qualif = 1");
    EXPECT_EQ(ranks(), all);
}

TEST(QualifFinale, TheLastRunOfAFinalAloneRanksItsFinalists)
{
    const KnownColumns columns;
    SmallRace race;
    race.Add(1, "K1H", {60, 69}); // the best run of all
    race.Add(2, "K1H", {61, 65});
    race.Add(3, "K1H", {62, ChronoAbsent});
    race.Add(4, "K1H", {63, 64});
    race.Add(5, "K1H", {64});
    race.Add(6, "K1H", {ChronoCapsized});
    race.driver.Execute("Update Evenement Set Type_course = 'Finale'");
    race.driver.Execute("Update Epreuve Set Calcul_Total = 'M'");
    race.Insert("Epreuve_Manche_Categorie_Qualifie",
        {{"Code_epreuve", 1}, {"Code_manche", 2}, {"Code_categorie", "K1H"}, {"Nombre_qualifie", 4}});
    race.base.SelectEvenement(1);
    const QString podium = "1|4 2|2 3|1 3|B3";
    EXPECT_EQ(Firsts(Desk().Print(race.base, "CANOE_RESULTAT_COURSE_OFFICIEL_FINALE"), 2), podium);
    WillBeTold("Impossible de calculer les points");
    for (const char* code : {"SLALOM_RESULTAT_COURSE", "SLALOM_RESULTAT_SCRATCH", "SLALOM_RESULTAT_COURSE_OFFICIEL"})
        EXPECT_EQ(Firsts(Desk().Print(race.base, code), 2).section(' ', 0, 4), podium + " 5|5") << code;
    EXPECT_EQ(race.Stored("Clt"), "3,2,-1,1,5,-1");
    EXPECT_EQ(BodyOf(Desk().Print(race.base, "SLALOM_RESULTAT_SCRATCH")->document).mid(0, 5),
        (QStringList{"1|4|B4|K1H|1|63,00|64,00|64,00",
            "2|2|B2|K1H|2|61,00|65,00|65,00|1,00",
            "3|1|B1|K1H|3|60,00|69,00|69,00|5,00",
            "3|B3|K1H|62,00|Abs|Abs",
            "5|5|B5|K1H|5|64,00|64,00"}))
        << "who was eliminated has no gap, having raced another run";
    const auto standing = Desk().Print(race.base, "SLALOM_RESULTAT_QUALIF_FINALE");
    EXPECT_EQ(Firsts(standing, 2), "1|4 2|2 3|1 4|3 5|5 6|B6");
    EXPECT_EQ(BodyOf(standing->document).value(5), "Catégorie = K1H : éliminés en demi-finale");
}

TEST(QualifFinale, TheReportsOfTheFinalTakeTheLastRun)
{
    for (const int runs : {1, 2}) {
        SmallRace race("SLA", runs);
        race.Add(1, "K1H", runs == 1 ? std::vector{61} : std::vector{60, 61});
        race.Add(2, "K1H", runs == 1 ? std::vector{60} : std::vector{61, 60});
        race.driver.Execute(
            "Update Epreuve_Manche Set Heure_depart = 36000000 * Code_manche, Duree_inter_depart = 60000");
        const QString hour = runs == 1 ? "10h" : "20h";
        EXPECT_EQ(
            Firsts(Desk().Print(race.base, "SLALOM_DEPART_FINALE_FINALE"), 2), hour + "00:00|1 " + hour + "01:00|2");
        const auto printed = Desk().Print(race.base, "CANOE_RESULTAT_COURSE_OFFICIEL_FINALE");
        EXPECT_EQ(Firsts(printed, 2), "1|2 2|1");
        EXPECT_EQ(LinesOf(printed->document).filter("Demi-finale").size(), runs - 1);
    }
}

TEST(QualifFinale, FinalistsWithoutATotalYetGoByTheirFirstRun)
{
    SmallRace race;
    race.Add(1, "K1H", {60, 60});
    race.Add(2, "K1H", {60});
    race.Add(3, "K1H", {60});
    race.Add(4, "K1H", {61});
    race.Add(5, "K1H", {59, ChronoDisqualified});
    for (const int bib : {6, 7}) race.Add(bib, "K1H", {80 - bib, ChronoAbandon});
    race.Add(70, "K1D", {ChronoAbsent, ChronoAbsent}); // alone, and not a winner
    EXPECT_EQ(
        Firsts(Desk().Print(race.base, "SLALOM_RESULTAT_QUALIF_FINALE"), 2), "70|B70 1|1 2|2 2|3 4|4 5|7 6|6 5|B5");
}

TEST(PointsLine, TellsHowThePointsCameOut)
{
    FullRace race({.runs = 1, .boats = 9});
    CSqlTableChrono results = race.Load();
    EXPECT_EQ(RacePointsLine(results), "");
    ComputeRacePoints(results);
    results.points = {std::nullopt, {90.5, 95, std::nullopt, 101.25}, 1.5};
    EXPECT_EQ(RacePointsLine(results),
        "Bateaux Classés = 8 , Code Compétition = N3 , Temps de base inter-catégorie = * , Coefficient correcteur = "
        "1.50");
    race.base.GetTable("Type")->SetCellInt(0, "Methode_calcul", 2);
    EXPECT_EQ(RacePointsLine(results),
        "Bateaux Classés = 8, Compétition = N3, TBK1H = 90.50, TBC1 = 95.00, TBC2 = *, TBK1D = 101.25, Coeff. "
        "Correcteur = 1.50");
    race.base.GetTableRecord("Evenement")->SetNull("Code_type_competition");
    ComputeRacePoints(results, false);
    EXPECT_EQ(RacePointsLine(results), "") << "the rule that was loaded is that of another competition";
}
