#include "core/Folders.h"
#include "core/Profile.h"
#include "editions/reports/ColumnWidths.h"
#include "editions/slalom/SlalomLists.h"
#include "editions/slalom/SlalomResults.h"
#include "FullRace.h"
#include "Printed.h"
#include "report/drawing/PictureFile.h"
#include "report/entities/ReportEntityLabel.h"
#include "report/entities/ReportEntityPicture.h"
#include "report/output/DocumentTable.h"

namespace {

// A slalom of single boats, printed by a layout of the test's own.
struct PlainRace : OwnHome, Database {
    explicit PlainRace(int runs = 1, int gates = 0)
    {
        AddCompetition("SLA", runs, gates);
        JudgeByGate(true);
    }
    void JudgeByGate(bool on) { base.GetTableRecord("Evenement")->SetLong("Type_penalite", on); }

    void Add(const QString& category, const std::vector<int>& times, const QString& gates = {})
    {
        const QString code = "B" + QString::number(++boats);
        AddBoat(code, boats, category);
        for (int run = 0; const int time : times) AddRun(code, ++run, {{"Tps_chrono", time}, {"Penalite", gates}});
    }
    void AddMany(const QString& category, int count)
    {
        while (count-- > 0) Add(category, {60000 + 10 * boats});
    }

    template <class Report = CReportResultatCanoe> bool Print(const QString& keys, const QString& code = "A")
    {
        Write("EDITION_SLA.INI", QString("[DEFAULT]\nColumn1=Dossard|Dos|R|4\n[%1]\n%2").arg(code, keys).toUtf8());
        return PrintShipped<Report>(code);
    }
    template <class Report> bool PrintShipped(const QString& code)
    {
        CSqlTableChrono results;
        results.LoadEveryBoat(base);
        printed.document.Reset();
        printed.document.GetPage(1);
        return printed.Print<Report>(code, results);
    }

    QString Body(int page = 0) const { return BodyOf(printed.document, page).join(" / "); }
    QString Line(int page, int line) const { return LinesOf(printed.document, page).value(line); }
    int Pages() const { return printed.document.GetPageCount(); }

    Printed printed;
    int boats = 0;
};

QList<QSize> PicturesOf(const ReportDocument& document, int page)
{
    QList<QSize> sizes;
    for (const CDiagramEntity* object : document.FindPage(page)->GetData())
        if (dynamic_cast<const CReportEntityPicture*>(object)) sizes << object->GetRect().ToQRect().size();
    return sizes;
}

}

TEST(ColumnWidths, FillThePage)
{
    using Widths = std::vector<int>;
    EXPECT_EQ(FillWidth({{100, false}, {200, true}, {100, true}}, 1000), (Widths{100, 600, 300}));
    EXPECT_EQ(FillWidth({{400, false}, {1000, true}}, 1000), (Widths{400, 600}));
    EXPECT_EQ(FillWidth({{1500, false}, {1000, true}}, 1000), (Widths{750, 250}));
    EXPECT_EQ(FillWidth({{1, false}, {1, false}, {1, false}}, 1000), (Widths{333, 334, 333}));
}

TEST(CellLines, ALongNameInACrewShrinksAsItWouldAlone)
{
    const BandFont font("'Arial Narrow' S 10");
    const QString name = "DE LA TOUR D'AUVERGNE Jean-Baptiste";
    const int width = font.Width(name) * 8 / 10;
    EXPECT_EQ(font.Lines(name, width).lines, QStringList(name));
    EXPECT_EQ(font.Lines(name + " / ROUX Zoé", width).lines, (QStringList{name + " /", "ROUX Zoé"}));
    EXPECT_GT(font.Lines(name, width * 3 / 4).lines.size(), 1);
}

TEST(ReportColumns, NamesHaveOneSizeAndTheLongOnesGoOnBelow)
{
    FullRace race({.boats = 60});
    const KnownColumns columns;
    Printed printed;
    ASSERT_TRUE(printed.Print<CReportResultatCanoe>("SLALOM_RESULTAT_COURSE", race.Load()));
    std::map<int, std::set<int>> sizes; // by the left edge of the column
    for (const CDiagramEntity* object : printed.document.FindPage(1)->GetData())
        if (const auto* label = dynamic_cast<const CReportEntityLabel*>(object);
            label && label->section == "SLALOM_RESULTAT_COURSE" && !label->GetText().startsWith("Catégorie"))
            sizes[label->GetRect().left].insert(label->font.size);
    for (const auto& [left, ofColumn] : sizes) EXPECT_EQ(ofColumn.size(), 1u) << left;
}

TEST(ReportColumns, InASpreadsheetABrokenTextIsOneAgainAndACrewKeepsItsLines)
{
    PlainRace race;
    race.Add("K1", {60000});
    const QString name = "LÉVÊQUE-DESMARETS Jean-Baptiste / D'AUVERGNE Maximilien",
                  club = "Les Pagaies Réunies de Saint-Maur et de la Boucle de la Marne";
    race.driver.Execute(
        QString("Update Resultat Set Bateau = '%1', Club = '%2'").arg(QString(name).replace('\'', "''"), club));
    const auto rows = [&](const QString& columns) {
        race.Print(
            "FntEveryRow=[S 24]\nColumn1=Dossard|Dos|R|4\nColumn3=Club|Club||20\nColumn4=Tps1|Temps|R|6\n" + columns);
        TextRows all = DocumentTable(race.printed.document);
        while (!all.isEmpty() && all[0].value(0) != "1") all.removeFirst();
        all.removeLast(); // the footer
        return all;
    };
    EXPECT_EQ(rows("Column2=Bateau|Bateau||20"), (TextRows{{"1", name, club, "60,00"}}));
    EXPECT_FALSE(race.Body().contains(club) || race.Body().contains(name)) << "there it stands on several lines";
    for (int number : {1, 2})
        race.Insert("Resultat_Equipe",
            {{"Code_evenement", 1}, {"Code_coureur", "B1"}, {"Numero", number}, {"Nom", QString("N%1").arg(number)}});
    EXPECT_EQ(rows("Column2=Nom|Nom||20"), (TextRows{{"1", "N1", club, "60,00"}, {"", "N2", "", ""}}));
}

TEST(ReportColumns, TheCommitteeAndTheNumberOfTheCompetitionAreReadable)
{
    FullRace race({.boats = 20});
    const OwnHome home;
    Printed printed;
    printed.options.editLayout = [](ReportDefinition& layout, const CSqlTable& results) {
        for (const PrintableColumn& column : PrintableColumns(2, results))
            if (column.code == "Comite" || column.code == "Code_course")
                layout.columns.push_back({column.code, column.width, column.header, column.justification});
        return true;
    };
    ASSERT_TRUE(printed.Print<CReportResultatCanoe>("SLALOM_RESULTAT_COURSE", race.Load()));
    std::map<QString, int> sizes;
    for (const CDiagramEntity* object : printed.document.FindPage(1)->GetData())
        if (const auto* label = dynamic_cast<const CReportEntityLabel*>(object))
            sizes[label->GetText()] = label->font.size;
    EXPECT_GE(sizes["Bretagne"], 8);
    EXPECT_GE(sizes["1"], 8);
}

TEST(ReportColumns, OneLongCategoryLeavesTheOthersReadable)
{
    PlainRace race;
    for (const char* category :
        {"K1HS", "K1DS", "C1HS", "C1DS", "K1HV", "K1DV", "C1HV", "C1DV", "C2HS", "C2DS", "Découverte"})
        race.Add(category, {60000});
    ASSERT_TRUE(race.Print("Column2=Bateau|Bateau||20\nColumn3=Code_categorie|Cat.||5"));
    std::map<QString, int> sizes;
    for (const CDiagramEntity* object : race.printed.document.FindPage(1)->GetData())
        if (const auto* label = dynamic_cast<const CReportEntityLabel*>(object))
            sizes[label->GetText()] = label->font.size;
    EXPECT_GE(sizes["K1HS"], 8);
}

// ---- Groups

TEST(ReportGroups, BoatsWithoutATimeStandUnderTheirStatus)
{
    PlainRace race;
    for (int time : {int(ChronoAbsent), ChronoAbandon - 2, 61000, int(ChronoCapsized), 0, int(ChronoAbandon), 60000})
        race.Add("K1", {time});
    const QString blocks = "7 / 3 / DESSALE / 4 / ABANDONS / %1 / NON PARTI / 1 / 5";
    for (const bool ofRun : {false, true}) {
        ofRun ? race.Print<CReportResultatMancheCanoe>("OrderBy=@MANCHE") : race.Print("OrderBy=@COURSE");
        EXPECT_TRUE(race.Body() == blocks.arg("2 / 6") || race.Body() == blocks.arg("6 / 2"))
            << qPrintable(race.Body());
    }
    race.Print<CReportResultatMancheCanoe>("Titre=Manche\nRupture=Code_categorie\nSautLigne=2");
    EXPECT_EQ(race.Line(1, 0), "Manche N° 1");
    EXPECT_EQ(race.Body(1), "Catégorie = K1 / 1 / 2");
}

TEST(ReportGroups, WhoIsStillUnderwayStandsBeforeTheStatusesByTheTimeSoFar)
{
    PlainRace race(2, 1);
    race.Add("K1", {61000, 60000}, "0");
    race.Add("K1", {ChronoAbandon});
    race.Add("K1", {60000}, "0");
    race.Add("K1", {59000}); // a gate is still to be judged
    race.Add("K1", {});
    race.Print("OrderBy=@COURSE");
    EXPECT_EQ(race.Body(), "1 / EN COURSE / 4 / 3 / ABANDONS / 2 / NON PARTI / 5");
    race.Print("OrderBy=Code_categorie,Tps,Dossard\nRupture=Code_categorie");
    EXPECT_EQ(race.Body(), "Catégorie = K1 / 1 / 4 / 3 / 2 / 5");
    race.Print<CReportResultatMancheCanoe>("OrderBy=@MANCHE");
    EXPECT_EQ(race.Body(), "3 / 1 / EN COURSE / 4 / ABANDONS / 2 / NON PARTI / 5");
}

TEST(ReportGroups, NoHeadingIsLeftAloneAndOneThatGoesOnIsRepeated)
{
    PlainRace race;
    race.AddMany("C1", 14);
    race.AddMany("K1", 12);
    for (int margin = 1700; margin < 2200; margin += 20) {
        race.Print("OrderBy=Dossard\nRupture=Code_categorie\nBottomMargin=" + QString::number(margin));
        ExpectGoodPages(race.printed.document);
        for (int page = 1; page <= race.Pages(); ++page) {
            const QStringList lines = LinesOf(race.printed.document, page);
            const int first = BodyOf(race.printed.document, page).filter(QRegularExpression("^\\d"))[0].toInt();
            const QString heading = QString("Catégorie = ") + (first < 15 ? "C1" : "K1");
            EXPECT_EQ(lines[lines.indexOf("Dos") + 1], first == 1 || first == 15 ? heading : heading + " (suite)");
        }
    }
}

TEST(ReportGroups, AClubIsOneHoweverItIsWritten)
{
    PlainRace race;
    race.AddMany("K1", 5);
    for (int bib = 0; const char* club : {"CK Bézac", "Gap", "CK BEZAC", "CK Ceyrat", "ck bézac"})
        race.driver.Execute(QString("Update Resultat Set Club = '%1' Where Dossard = %2").arg(club).arg(++bib));
    race.Print<CReportParticipantCanoe>("OrderBy=Club,Dossard\nRupture=Club");
    EXPECT_EQ(race.Body(), "Club = CK Bézac / 1 / 3 / 5 / Club = CK Ceyrat / 4 / Club = Gap / 2");
}

TEST(ReportGroups, HaveTheirOwnPagesWhenThatIsAnswered)
{
    PlainRace race;
    race.AddMany("C1", 2);
    race.AddMany("K1", 3);
    QStringList questions;
    race.printed.options.ask = [&](const QString& question) { return questions << question, true; };
    race.Print<CReportParticipantCanoe>("OrderBy=Dossard");
    race.Print<CReportParticipantCanoe>("OrderBy=Dossard\nRupture=Code_categorie\nSautLigne=2");
    EXPECT_EQ(questions, QStringList("Saut de Page entre chaque rupture ?"));
    ASSERT_EQ(race.Pages(), 3);
    EXPECT_EQ(race.Body(2), "Catégorie = K1 / 3 / 4");
}

// ---- The page

TEST(ReportPage, HasItsHeaderAndFooter)
{
    const KnownColumns columns;
    FullRace race({});
    CSqlTableChrono results = race.Load();
    results.selection.caption = "Hommes";
    Printed printed;
    ASSERT_TRUE(printed.Print<CReportResultatCanoe>("SLALOM_RESULTAT_COURSE", results));
    EXPECT_EQ(LinesOf(printed.document, 1).first(9).join('\n'),
        "Sélectif national des gorges de l'Ardèche\n26/05/2024\nRésultats\nHommes\nOrganisateur\n"
        "Canoë-kayak club de Vallon\nTraceur(s): MÜLLER Anaïs, ROCHE Théo|Juge Arbitre : LEFÈVRE Hélène\n"
        "Débit : 12 m³/s. Réclamations reçues jusqu'à 17h30.\nClt|Dos|Bateau|Club|M1|Pén.|M2|Pén.|Total|Écart");
    EXPECT_EQ(LinesOf(printed.document, 2).first(), "Sélectif national des gorges de l'Ardèche|Résultats");
    EXPECT_EQ(LinesOf(printed.document, 2).last(), "Le 26-05-2024 à 17h05:09  /  Page n°2");

    Printed official;
    official.Print<CReportResultatCanoe>("SLALOM_RESULTAT_COURSE_OFFICIEL", results);
    EXPECT_EQ(LinesOf(official.document, 1).last().section('|', 0, 0), "Validité des points : 01/05/2024");
}

TEST(ReportPage, FollowsTheKeysOfItsHeader)
{
    PlainRace race;
    race.AddMany("K1", 2);
    race.driver.Execute("Update Evenement Set Date_debut = '2024-05-26'");
    race.Insert("Evenement_Intervenant",
        {{"Code_evenement", 1}, {"Numero", 1}, {"Code_fonction", "JUGEA"}, {"Identite", "LEFÈVRE Hélène"}});
    race.base.SelectEvenement(1);
    race.printed.options.label = "Dans la liste";
    race.Print("PiedPage=0");
    EXPECT_EQ(LinesOf(race.printed.document).join(" / "), "Dans la liste / Dos / 1 / 2");

    race.Print("PiedPage=0\nSautLigne=1\nEntetePlus=1\nEntetePlusToutesPages=1\nEntetePlusLangue=1\nTitre=T\n"
               "[DEFAULT]\nFormatDateCompetition=%2M-%4Y");
    EXPECT_EQ(LinesOf(race.printed.document, 2).join('\n'),
        "Coupe\n05-2024\nT\nOrganisation\nCourse Designers / Traceurs: |ChieffJudge / Juge Arbitre: LEFÈVRE Hélène")
        << "who has no name is filled in by hand";
}

TEST(ReportPage, HoldsEnoughBoatsUnderLogosThatKeepTheirShape)
{
    PlainRace race;
    race.AddMany("K1", 95);
    profile().Write(
        "Edition", {{"Logo2", race.Picture("a.png", {50, 100})}, {"Bandeau", race.Picture("b.png", {400, 100})}});
    ASSERT_TRUE(race.PrintShipped<CReportResultatCanoe>("SLALOM_RESULTAT_COURSE"));
    const ReportDocument& document = race.printed.document;
    EXPECT_GT(PictureFile::Load("a.png").use_count(), 1) << "read once, and not again to be shown";
    ExpectGoodPages(document);
    EXPECT_GE(BodyOf(document, 1).size(), 35);
    race.AddMany("K1", 20);
    race.PrintShipped<CReportResultatCanoe>("SLALOM_RESULTAT_COURSE");
    EXPECT_GE(BodyOf(document, 2).size(), 55);

    const QList<QSize> pictures = PicturesOf(document, 1);
    ASSERT_EQ(pictures.size(), 3);
    EXPECT_NEAR(pictures[1].width(), document.ToPixels(150), 1);
    EXPECT_NEAR(pictures[2].width(), document.ToPixels(800), 1);
    EXPECT_NEAR(pictures[2].height(), document.ToPixels(200), 1);

    profile().Write("Edition", {{"Logo2", "/nowhere.png"}, {"Bandeau", "nowhere.png"}});
    race.Print(
        "EntetePlus=1\nImage=a.png\nImageRight=200\nSautLigne=9\n[PAGE]\nLogoPage2=LOGO1\n[LOGO1]\nLOGO1=b.png|0|0|");
    EXPECT_EQ(PicturesOf(document, 1).size(), 2) << "the background and our own";
    EXPECT_EQ(PicturesOf(document, 2).size(), 2) << "the background and the sponsor's";
}

TEST(ReportPage, HoldsTheWholeRemarkAsLongAsBoatsHaveRoom)
{
    PlainRace race;
    race.AddMany("K1", 30);
    for (const int lines : {12, 300}) {
        QStringList remark;
        for (int line = 1; line <= lines; ++line) remark << QString("%1.").arg(line);
        race.base.GetTableRecord("Evenement")->SetString("Remarque", remark.join('\n'));
        race.PrintShipped<CReportResultatCanoe>("SLALOM_RESULTAT_COURSE");
        ExpectGoodPages(race.printed.document);
        EXPECT_EQ(LinesOf(race.printed.document, 1).contains(remark.last()), lines == 12);
        EXPECT_GE(BodyOf(race.printed.document, 1).filter("|B").size(), 5);
    }
}

TEST(ReportPage, AHeaderTallerThanItsPageDoesNotBreakForEver)
{
    PlainRace race;
    race.AddMany("K1", 3);
    race.Print("Titre=T\nFntHeader=[S 900]\nEntetePlusToutesPages=1\nRupture=Code_categorie");
    EXPECT_EQ(race.Pages(), 3);
}

TEST(ReportPage, FollowsAnyPaper)
{
    const OwnHome home;
    FullRace race({.boats = 40});
    for (const auto& [paper, orientation, width] :
        {std::tuple{11, 1, 1480}, {11, 2, 2100}, {8, 2, 4200}, {77, 1, 2100}}) {
        CEditionSettings file;
        file.OpenOwn("EDITION_SLA.INI");
        file.SetPageFormat(paper);
        file.SetPageOrientation(orientation);
        file.SetMarginLeft(200);
        ASSERT_TRUE(file.Save());
        Printed list, complete;
        list.Print<CReportResultatCanoe>("SLALOM_RESULTAT_COURSE", race.Load());
        complete.Print<CReportResultatCompletCanoe>("SLALOM_RESULTAT_COURSE_COMPLET", race.Load());
        EXPECT_EQ(list.document.GetPageWidth(), width);
        ExpectGoodPages(list.document, QString("List%1").arg(width));
        ExpectGoodPages(complete.document, QString("Complete%1").arg(width));
    }
}

// ---- Opening

TEST(ReportOpening, WhatCannotBePrintedIsToldAndOpensNothing)
{
    PlainRace race;
    race.printed.options.openDocument = [](const QString&) {
        ADD_FAILURE() << "a document was opened";
        return nullptr;
    };
    WillAnswer("Aucun bateau à éditer.", "OK");
    EXPECT_FALSE(race.Print(""));
    race.AddMany("K1", 1);
    for (const char* margin : {"LeftMargin=2000", "TopMargin2=99999999999", "RightMargin=-1"}) {
        WillAnswer("Les marges ne laissent pas de place sur la page.", "OK");
        EXPECT_FALSE(race.Print(margin));
    }
    race.base.GetTableRecord("Evenement")->SetString("Code_activite", "POL");
    WillAnswer("Fichier EDITION_POL.INI introuvable.", "OK");
    EXPECT_FALSE(race.Print(""));
}

TEST(ReportOpening, ColumnsThatTheRaceLacksAreLeftOut)
{
    PlainRace race;
    race.AddMany("K1", 1);
    race.Print("Column1=Tps1\nColumn2=Tps2\nColumn3=Inconnue\nColumn4=@VIDE0|Vide\nColumn5=Point\nColumn6=tps|T\n"
               "Column7=Tps");
    EXPECT_EQ(race.Line(1, 0), "Vide|Point|T|Tps") << "points can be filled in by hand";
    EXPECT_EQ(race.Body(), "60,00|60,00");
}

TEST(ReportOpening, AnOrderNamesAnyColumnThatCanBePrinted)
{
    PlainRace race(2, 1);
    race.Add("K1", {61000, 62000}, "0");
    race.Add("C1", {65000, 60000}, "0");
    race.Add("K1", {60000, 61000}, "0");
    for (const auto& [boat, name, born, points] : {std::tuple("B1", "ROUX", "2001/02/03", 9),
             {"B2", "BŒUF", "1999/03/21", 80},
             {"B3", "ROUX", "1998/12/01", 100}}) {
        race.driver.Execute(QString("Update Resultat Set Point = %1 Where Code_coureur = '%2'").arg(points).arg(boat));
        race.Insert("Resultat_Equipe",
            {{"Code_evenement", 1},
                {"Code_coureur", boat},
                {"Numero", 1},
                {"Nom", name},
                {"Prenom", boat},
                {"Naissance", born}});
    }
    for (const auto& [order, bibs] : {std::pair("Nom,Prenom DESC", "2 / 3 / 1"),
             {"@2LIGNES_NAISSANCE_CONCURRENT", "3 / 2 / 1"},
             {"@VALEURCLT DESC", "3 / 2 / 1"},
             {"@ECART_TOTAL", "3 / 1 / 2"},
             {"@POURCENTAGE1 DESC,Dossard", "2 / 1 / 3"},
             {"@CLTCAT_TOTAL DESC,Dossard", "1 / 2 / 3"},
             {"@STRING_TPS2", "2 / 3 / 1"}}) {
        race.Print(QString("OrderBy=") + order);
        EXPECT_EQ(race.Body(), bibs) << order;
    }
    CSqlTableChrono results;
    results.LoadEveryBoat(race.base);
    WillAnswer("Impossible de calculer les points (Niveau non saisie)", "OK");
    for (const PrintableColumn& column : PrintableColumns(2, results))
        if (!QStringList{"@BEST_PTS", "@NOTE", "@PERF"}.contains(column.code)) race.Print("OrderBy=" + column.code);
    WillAnswer("« Ordre de Tri » : aucune colonne ne s'appelle Nomm.", "OK");
    race.Print("OrderBy=Nomm DESC,Dossard");
}

TEST(ReportOpening, AShippedListLeavesOutWhatNobodyHas)
{
    PlainRace race;
    race.AddMany("K1", 1);
    const auto titles = [&](const char* code) {
        race.PrintShipped<CReportDepartCanoe>(code);
        return LinesOf(race.printed.document).filter("Bateau").join("");
    };
    const QString printed = titles("SLALOM_DEPART_MANCHE");
    EXPECT_FALSE(printed.contains("Points"));
    CEditionSettings own;
    own.OpenOwn("EDITION_SLA.INI");
    own.SetMarginLeft(200);
    ASSERT_TRUE(own.Save());
    EXPECT_EQ(titles("SLALOM_DEPART_MANCHE"), printed) << "the user has only set a margin";
    own.SetString("SLALOM_DEPART_MANCHE", "Column7", "Info|Remarque||20");
    ASSERT_TRUE(own.Save());
    EXPECT_EQ(titles("SLALOM_DEPART_MANCHE"), printed + "|Remarque");

    race.printed.options.editLayout = [](ReportDefinition& layout, const CSqlTable&) {
        EXPECT_EQ(std::ranges::count(layout.columns, "Tps2", &CEditionCourse::code), 0);
        return true;
    };
    race.PrintShipped<CReportResultatCanoe>("SLALOM_RESULTAT_COURSE");
    ASSERT_TRUE(own.OpenOwn("EDITION_SLA.INI"));
    EXPECT_TRUE(own.HasKey("SLALOM_RESULTAT_COURSE", "Column13")) << "the next race may have two runs";
}

TEST(ReportOpening, AnEditedListHasTheSameColumnsAndThoseThatWereAdded)
{
    PlainRace race(2);
    race.Add("K1", {61000});
    race.base.currentRun = 2;
    QString added;
    const auto titles = [&](const char* code) {
        code == QString("SLALOM_DEPART_MANCHE") ? race.PrintShipped<CReportDepartCanoe>(code)
                                                : race.PrintShipped<CReportResultatCanoe>(code);
        return LinesOf(race.printed.document).filter("Bateau").join("");
    };
    for (const char* code : {"SLALOM_DEPART_MANCHE", "SLALOM_RESULTAT_COURSE"}) {
        race.printed.options.editLayout = {};
        const QString before = titles(code);
        race.printed.options.editLayout = [&](ReportDefinition& layout, const CSqlTable&) {
            layout.firstMargins.left = 150;
            if (!added.isEmpty()) layout.columns.push_back({added, 8, "Ajout", {}});
            return true;
        };
        added.clear();
        EXPECT_EQ(titles(code), before) << "only a margin was changed";
        added = "Equipe";
        EXPECT_EQ(titles(code), before + "|Ajout") << "to be filled in by hand";
    }
}

TEST(ReportOpening, TheEditedLayoutHoldsForEverythingAndOnlyAPersonalOneIsKept)
{
    PlainRace race;
    race.AddMany("K1", 2);
    ReportOptions& options = race.printed.options;
    options.editLayout = [](ReportDefinition& layout, const CSqlTable&) {
        layout.columns = {{"Identite", 9, "Qui", ""}, {"@CLT_MANCHE", 3, "Clt", "R"}};
        layout.orderBy = "Identite DESC";
        layout.firstMargins.left = 300;
        layout.portrait = false;
        return true;
    };
    for (const bool shared : {true, false}) {
        options.sharedFile = shared;
        race.Print("OrderBy=Dossard");
        EXPECT_EQ(race.Body(), "B2|2 / B1|1");
        EXPECT_EQ(race.printed.document.GetPageWidth(), 2970);
        EXPECT_EQ(race.printed.document.GetPage(1).margins.left, 300);
        EXPECT_EQ(FindFile("EDITION_SLA.PER").isEmpty(), shared);
    }
    options.editLayout = {};
    options.exportFile = HomeFolder() + "export.txt";
    race.Print("OrderBy=Dossard");
    QFile exported(options.exportFile);
    ASSERT_TRUE(exported.open(QIODevice::ReadOnly));
    EXPECT_EQ(QString(exported.readAll()), "Qui|Clt\r\nB2|2\r\nB1|1\r\n");
}

// ---- The lists and results of a timed race

TEST(StartList, NamesItsRunAndShowsTheFirstTimeInPlaceOfThePoints)
{
    PlainRace race(2);
    race.Add("K1", {61000});
    race.driver.Execute("Update Resultat Set Point = 12");
    const auto titles = [&] { return LinesOf(race.printed.document).filter("Dos").join(""); };
    race.PrintShipped<CReportDepartCanoe>("SLALOM_DEPART_MANCHE");
    EXPECT_TRUE(titles().endsWith("Points"));
    race.base.currentRun = 2;
    race.PrintShipped<CReportDepartCanoe>("SLALOM_DEPART_MANCHE");
    EXPECT_TRUE(titles().endsWith("Tps M1"));

    const QString keys = "Titre=Départ\nManche=Run\nColumn1=Dossard|Dos\nColumn2=Point|Points\nColumn3=Tps2|Temps";
    race.Print<CReportDepartCanoe>(keys);
    EXPECT_EQ(race.Line(1, 0) + titles() + race.Body(), "Départ Run N°2Dos|Points|Temps1|12.00") << "as it was asked";
    race.Print<CReportDepartCanoe>(keys, "DES_DEPART_CATEGORIE");
    EXPECT_EQ(race.Line(1, 0), "Départ");
}

TEST(StartList, ThatBeginsAtZeroBeginsWithItsFirstBoat)
{
    PlainRace race;
    race.AddMany("K1", 2);
    race.AddMany("C1", 1);
    race.driver.Execute("Insert Into Epreuve_Manche_Categorie Values (1, 1, 'K1', 0, 30000)");
    race.base.SelectEvenement(1);
    race.Print<CReportDepartCanoe>("OrderBy=@HEURE_DEPART_MANCHE\nColumn1=Dossard\nColumn2=@HEURE_DEPART_MANCHE");
    EXPECT_EQ(race.Body(), "1|00h00:00 / 2|00h00:30 / 3");
}

TEST(StartList, ByCategoryFollowsTheHours)
{
    PlainRace race;
    race.AddMany("C1", 2);
    race.AddMany("C2", 1);
    race.AddMany("K1", 2);
    race.driver.Execute("Insert Into Epreuve_Manche_Categorie Values (1, 1, 'C1', 36000000, 60000), "
                        "(1, 1, 'K1', 35970000, 60000)"); // side by side
    race.base.SelectEvenement(1);
    ASSERT_TRUE(race.PrintShipped<CReportDepartCanoe>("SLALOM_DEPART_CATEGORIE"));
    EXPECT_EQ(race.Body().remove(QRegularExpression("B\\d\\|")),
        "Catégorie = K1 / 4|09h59:30 / 5|10h00:30 / Catégorie = C1 / 1|10h00:00 / 2|10h01:00 / Catégorie = C2 / 3|B3");
}

TEST(StartList, LeavesOutTheHoursThatALaterRunWasNotGiven)
{
    PlainRace race(2);
    race.AddMany("K1", 2);
    race.driver.Execute("Insert Into Epreuve_Manche_Categorie Values (1, 1, 'K1', 36000000, 30000), "
                        "(1, 2, 'K1', 0, 30000)");
    for (const auto& [hour, body] :
        {std::pair(0, "1|10h00:00 / 2|10h00:30"), {54000000, "1|10h00:00|15h00:00 / 2|10h00:30|15h00:30"}}) {
        race.driver.Execute(
            QString("Update Epreuve_Manche_Categorie Set Heure_depart = %1 Where Code_manche = 2").arg(hour));
        race.base.SelectEvenement(1);
        race.Print<CReportDepartCanoe>("Column1=Dossard\nColumn2=Heure_depart1\nColumn3=Heure_depart2");
        EXPECT_EQ(race.Body(), body);
    }
}

TEST(StartList, AwaitsTheRunThatDecidesTheHoursOfTheNext)
{
    PlainRace race(2);
    for (int boat = 0; boat < 3; ++boat) race.Add("K1", {ChronoNone});
    race.driver.Execute("Insert Into Epreuve_Manche_Categorie Values (1, 1, 'K1', 36000000, 30000), "
                        "(1, 2, 'K1', 54000000, 30000)");
    race.driver.Execute("Update Epreuve_Manche Set type_liste_depart = 1 Where Code_manche = 2");
    struct Case {
        int nbDone;
        const char *ofAllRuns, *ofTheRun;
    };
    for (const auto& [nbDone, ofAllRuns, ofTheRun] : {Case{0, "1 / 2 / 3", "1 / 2 / 3"},
             {1, "1 / 2 / 3", "1|15h01:00 / 2|15h00:00 / 3|15h00:30"},
             {3, "1|15h01:00 / 2|15h00:30 / 3|15h00:00", "1|15h01:00 / 2|15h00:30 / 3|15h00:00"}}) {
        race.driver.Execute(QString("Update Resultat_Manche Set Tps_chrono = 60000 + 1000 * Substr(Code_coureur, 2) "
                                    "Where Substr(Code_coureur, 2) <= '%1'")
                .arg(nbDone));
        for (const int run : {1, 2}) {
            race.base.SelectEvenement(1);
            race.base.currentRun = run;
            race.Print<CReportDepartCanoe>("OrderBy=Dossard\nColumn1=Dossard\nColumn2=Heure_depart2",
                run == 1 ? "SLALOM_DEPART_CATEGORIE" : "SLALOM_DEPART_MANCHE");
            EXPECT_EQ(race.Body(), run == 1 ? ofAllRuns : ofTheRun) << nbDone;
        }
    }
}

TEST(StartList, OfTheStarterHoldsEnoughBoats)
{
    PlainRace race;
    race.AddMany("K1", 120);
    race.PrintShipped<CReportDepartCanoe>("SLALOM_DEPART_STARTER");
    EXPECT_GE(BodyOf(race.printed.document, 2).size(), 55);
}

TEST(StartList, RegroupedCountsBoatsAndTheirTime)
{
    PlainRace race(2);
    race.driver.Execute("Update Epreuve_Manche Set Duree_inter_depart = 120000 / (Code_manche + 1)");
    race.AddMany("C1", 5);
    race.AddMany("K1", 58);
    race.AddMany("C2", 3);
    const QString columns =
        "\nColumn1=@REGROUP\nColumn2=@DUREE_M1\nColumn3=@COUNT\nColumn4=@DUREE_M2\nColumn5=@DUREE_M3";
    race.Print<CReportDepartRegroupInscritCategCanoe>("SautLigne=1\nOrderBy=Sexe, Code_categorie DESC" + columns);
    EXPECT_EQ(race.Body(1).simplified(), "K1 |58:00|58|38:40");
    EXPECT_EQ(race.Body(2).simplified(), "C2 |03:00|3|02:00 / C1 |05:00|5|03:20 / 1h06:00|66|44:00");

    // As the window of the start times stores them
    race.driver.Execute("Update Epreuve_Manche Set Duree_inter_depart = Null");
    for (const auto& [category, interval] : {std::pair("C1", 30000), {"C2", 90000}, {"K1", 45000}})
        race.Insert("Epreuve_Manche_Categorie",
            {{"Id", 1}, {"Code_manche", 1}, {"Code_critere", category}, {"Duree_inter_depart", interval}});
    race.base.SelectEvenement(1);
    race.Print<CReportDepartRegroupInscritCategCanoe>("OrderBy=Code_categorie" + columns);
    EXPECT_EQ(race.Body().simplified(), "C1 |02:30|5 / C2 |04:30|3 / K1 |43:30|58 / 50:30|66");
}

TEST(CompleteResult, GateTexts)
{
    EXPECT_EQ(EveryGateText({0, 2, 50, {}}).join(' '), "0 2 50 -");
    EXPECT_EQ(PenalisedGatesText({0, 2, 50, {}}), "Pn°2:2, Pn°3:50");
    EXPECT_EQ(PenalisedGatesText({0, 0}), " - Aucune Pénalité - ");
    EXPECT_EQ(PenalisedGatesText({0, {}}), "") << "the other one is still to be judged";
}

TEST(CompleteResult, HasALineForEachRun)
{
    PlainRace race(2, 3);
    race.Add("C1", {90000, 80000}, "025");
    race.Add("K1", {70000, 71000}, "000");
    race.Add("K1", {ChronoAbsent, ChronoAbsent});
    race.Print<CReportResultatCompletCanoeV2>("OrderBy=Tps");
    EXPECT_EQ(BodyOf(race.printed.document).join('\n'),
        "1.|2 B2|141,00\nM1|1| - Aucune Pénalité - |70,00|0|70,00\nM2|1| - Aucune Pénalité - |71,00|0|71,00\n"
        "2.|1 B1|274,00\nM1|2|Pn°2:2, Pn°3:50|90,00|52|142,00\nM2|2|Pn°2:2, Pn°3:50|80,00|52|132,00\n"
        "3 B3|Abs\nM1|Abs\nM2|Abs");

    race.base.currentRun = 2;
    race.Print<CReportResultatCompletCanoe>(
        "Titre=T\nOrderBy=Dossard\nRupture=Code_categorie\nSautPage=1", "DES_RESULTAT_COURSE_COMPLET_MANCHE");
    EXPECT_EQ(race.Line(1, 0), "T Manche N°2");
    EXPECT_EQ(race.Body(1), "Catégorie = C1 / 1.|1 B1|132,00 / 1|0|2|50|80,00|52|132,00");
}

TEST(CompleteResult, OfTotalsNamesNoGate)
{
    PlainRace race(1, 3);
    race.JudgeByGate(false);
    race.Add("K1", {90000}, "220");
    race.Add("K1", {95000}, "000");
    const char* const expected = "1.|1 B1|94,00 / 1|90,00|4|94,00 / 2.|2 B2|95,00 / 2|95,00|0|95,00";
    race.Print<CReportResultatCompletCanoe>("OrderBy=Tps");
    EXPECT_EQ(race.Body(), expected);
    race.Print<CReportResultatCompletCanoeV2>("OrderBy=Tps");
    EXPECT_EQ(race.Body(), expected);
}

TEST(CompleteResult, ShowsTheGatesThatWereJudgedSoFar)
{
    PlainRace race(1, 3);
    for (const char* gates : {"00 ", "   "}) race.Add("K1", {90000}, gates);
    race.Add("K1", {ChronoAbsent}, "000");
    race.Print<CReportResultatCompletCanoe>("OrderBy=Dossard");
    EXPECT_EQ(race.Body(), "1 B1 / 0|0|-|90,00 / 2 B2 / 90,00 / 3 B3|Abs / Abs");
}

TEST(CompleteResult, WithoutGatesGivesTheTimeOfARunOnce)
{
    PlainRace race(2);
    race.Add("K1", {70000, 71000});
    race.Print<CReportResultatCompletCanoe>("OrderBy=Tps");
    EXPECT_EQ(race.Line(1, 1), "Clt|Temps");
    EXPECT_EQ(race.Body(), "1.|1 B1|141,00 / 1|Manche 1|70,00 / 1|Manche 2|71,00");
}

TEST(CompleteResult, PenaltiesAtEveryGateStayReadable)
{
    PlainRace race(4, 25);
    for (int boat = 0; boat < 20; ++boat) race.Add("K1", {90000, 90000, 90000, 90000}, QString(25, '5'));
    race.PrintShipped<CReportResultatCompletCanoeV2>("SLALOM_RESULTAT_COURSE_COMPLET_V2");
    ExpectGoodPages(race.printed.document, "EveryGate");
    for (int page = 1; page <= race.Pages(); ++page)
        EXPECT_EQ(race.Body(page).count("Pn°"), 100 * race.Body(page).count("5360,00")) << "a boat stays together";
}
