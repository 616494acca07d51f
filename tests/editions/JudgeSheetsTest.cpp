#include "core/Profile.h"
#include "Desk.h"
#include "FullRace.h"
#include "report/entities/ReportEntityLabel.h"

static const CReportEntityLabel* FindLabel(const ReportDocument& document, const QString& text)
{
    for (const CDiagramEntity* object : document.FindPage(1)->GetData())
        if (object->GetText() == text) return dynamic_cast<const CReportEntityLabel*>(object);
    return nullptr;
}

TEST(JudgeSheets, ShowWhatIsKnownOfTheRunAndNothingElse)
{
    Database race;
    race.AddCompetition("SLA", 2, 3);
    CSqlRecord& competition = *race.base.GetTableRecord("Evenement");
    competition.SetLong("Type_penalite", 1);
    for (int bib : {11, 12, 13}) race.AddBoat("B" + QString::number(bib), bib);
    race.AddRun("B13", 2, {{"Tps_chrono", 90500}, {"Penalite", "050"}});
    const auto two = Desk({.run = 2}).Print(race.base, "SLALOM_RESULTAT_2FICHE");
    EXPECT_EQ(BodyOf(two->document, 1).mid(4, 7).join(' '),
        "Portes|Pénalités1|Portes|Pénalités1 1|1 2|2 3|3 Temps : |Temps :  Pénalités : |Pénalités :  Total : |Total "
        ": ");
    EXPECT_EQ(BodyOf(two->document, 2).join(", "),
        "Dossard : 13, B13, K1HS, Manche : 2, Portes|Pénalités1, 1|0, 2|50, 3|0, Temps : |90,50, Pénalités : |50, "
        "Total : |140,50, imprimé le : 26-05-2024 à 17h05:09");

    const auto ten = Desk({.run = 2}).Print(race.base, "SLALOM_RESULTAT_10FICHE");
    const QStringList lines = BodyOf(ten->document);
    EXPECT_EQ(lines.first(), "Coupe - Fiches de juge Manche N°2");
    EXPECT_EQ(lines.last(7).first(6).join(' '), "1|0 2|50 3|0 Temps|90,50 Pénalités|50 Total|140,50");

    competition.SetLong("Type_penalite", 0); // nobody knows of which gate they are
    for (const char* code : {"SLALOM_RESULTAT_2FICHE", "SLALOM_RESULTAT_10FICHE"}) {
        const QString sheet = BodyOf(Desk({.run = 2}).Print(race.base, code)->document).join(' ');
        EXPECT_TRUE(sheet.contains(" 1 2 3 Temps") && sheet.contains("|50 ")) << sheet.toStdString();
    }
}

TEST(JudgeSheets, HaveAColumnForEachBoatOfATeam)
{
    Database race;
    race.AddCompetition("SLA", 1, 1);
    race.driver.Execute("Update Epreuve Set Nombre_de_bateau = 3");
    race.base.GetTableRecord("Evenement")->SetLong("Type_penalite", 1);
    race.AddBoat("ROUX Zoé / MARTIN Léa / LE GOFF Maël", 7);
    race.AddRun("ROUX Zoé / MARTIN Léa / LE GOFF Maël", 1, {{"Penalite", "05 "}});
    const auto printed = Desk().Print(race.base, "SLALOM_RESULTAT_2FICHE");
    EXPECT_EQ(BodyOf(printed->document).mid(1, 7).join(", "),
        "ROUX Zoé, MARTIN Léa, LE GOFF Maël, K1HS, Manche : 1, Portes|Equipier 1|Equipier 2|Equipier 3, 1|0|50");
    EXPECT_TRUE(FindLabel(printed->document, "50")->font.bold);
    EXPECT_FALSE(FindLabel(printed->document, "0")->font.bold);
    ExpectGoodPages(printed->document, "sheets-team");
}

TEST(JudgeSheets, FitTheirPagesWithAnyNumberOfGates)
{
    for (int gates : {0, 18, 25}) {
        FullRace race({.gates = gates, .boats = 34});
        for (const auto& [code, pages] : {std::pair("SLALOM_RESULTAT_2FICHE", 17), {"SLALOM_RESULTAT_10FICHE", 4}}) {
            const auto printed = Desk().Print(race.base, code);
            EXPECT_EQ(printed->document.GetPageCount(), pages);
            ExpectGoodPages(printed->document, QString("sheets-%1-%2").arg(pages).arg(gates));
        }
    }
}

TEST(JudgeSheets, OfOneBoatFollowTheSettings)
{
    FullRace race({.boats = 5});
    race.base.currentRun = 2;
    const auto sheet = [&] {
        Printed printed;
        PrintJudgeSheet(race.base, "B103", printed.options);
        return BodyOf(printed.document);
    };
    profile().Write("FICHE", {{"PREVIEW", 1}});
    EXPECT_EQ(sheet().filter(" : ").first(2).join(", "), "Dossard : 103, Manche : 2");
    profile().Write("FICHE", {{"VALEUR", 10}});
    EXPECT_EQ(sheet().filter("103").size(), 1);
    EXPECT_TRUE(sheet().first().endsWith("Manche N°2"));
}
