#include "core/Profile.h"
#include "designer/preview/Previews.h"
#include "editions/Desk.h"
#include "editions/FullFreestyle.h"
#include "editions/Printed.h"
#include "editions/windows/MenuEntryReport.h"
#include "report/entities/ReportEntityLabel.h"
#include "report/output/DocumentTable.h"
#include "script/Reference.h"

namespace {

class MenuReports : public testing::Test {
protected:
    ~MenuReports() override { CloseAllPreviews(); }

    const ReportDocument& Print(const CBase& base, const QString& menu, const QString& key)
    {
        report = std::make_unique<MenuEntryReport>(base, menu, key);
        EXPECT_TRUE(report->Print(key));
        static const ReportDocument none;
        return report->GetPreviews().isEmpty() ? none : report->GetPreviews()[0]->document;
    }

    QStringList Exported(const CBase& base, const QString& key, const QStringList& sections)
    {
        MenuEntryReport exporting(base, "SLALOM", key);
        QFile file(TemporaryFolder() + key + ".txt");
        exporting.SetEnvironment({CArvReportEnv::Text, ';', file.fileName(), sections});
        exporting.Print(key);
        return file.open(QFile::ReadOnly) ? QString::fromLatin1(file.readAll()).split("\r\n", Qt::SkipEmptyParts)
                                          : QStringList();
    }

    OwnHome home;
    std::unique_ptr<CLuaReport> report;
};

void WillRead(const QString& part)
{
    WillUse([part](QDialog& box) {
        EXPECT_TRUE(dynamic_cast<QMessageBox&>(box).text().contains(part));
        Press(box, "OK");
    });
}

TextRows RowsOf(const ReportDocument& document, const QString& section)
{
    return DocumentTable(document, [&](const QString& its) { return its == section; });
}

// The classic result of a slalom gives the time of a run and its penalties apart.
bool Says(const QStringList& line, const QString& cell)
{
    const auto number = [](QString text) { return text.replace(',', '.').toDouble(); };
    for (qsizetype i = 0; number(cell) > 0 && i + 1 < line.size(); ++i)
        if (std::abs(number(line[i]) + number(line[i + 1]) - number(cell)) < 0.001) return true;
    return line.contains(cell);
}

// Ties may stand in another order, and the two names after the bib are broken into lines in another way.
void ExpectSameBoats(const TextRows& scripted, TextRows classic, int bib)
{
    classic.removeIf([&](const QStringList& cells) { return cells.value(bib).toInt() == 0; });
    ASSERT_EQ(scripted.size(), classic.size());
    for (int row = 0; row < scripted.size(); ++row) {
        const QStringList& cells = scripted[row];
        EXPECT_EQ(cells[0], classic[row][0]);
        const auto same = std::ranges::find(classic, cells[bib], [&](const QStringList& its) { return its[bib]; });
        ASSERT_NE(same, classic.end());
        for (const QString& cell : cells.first(bib) + cells.sliced(bib + 3))
            EXPECT_TRUE(Says(*same, cell)) << qPrintable(cells.join('|'));
    }
}

void ExpectNoHeadingAtTheFoot(const ReportDocument& document)
{
    for (int page = 1; page <= document.GetPageCount(); ++page) {
        QString last;
        for (const CDiagramEntity* object : document.FindPage(page)->GetData())
            if (object->section != "Trailer") last = object->section;
        EXPECT_NE(last, "Rupture") << "page " << page;
    }
}

}

TEST_F(MenuReports, EachEntryIsAGoodPageThatSaysWhatTheClassicReportSays)
{
    const std::pair<QString, FullRace::Shape> races[] = {{"SLALOM", {}},
        {"SLALOM", {.runs = 4, .boats = 50, .bestRunCounts = true}},
        {"DESCENTE", {.activity = "DES", .gates = 0, .boats = 50, .seconds = 900}},
        {"MARATHON", {.activity = "MAR", .runs = 1, .gates = 0, .boats = 50, .seconds = 7000}},
        {"MERATHON", {.activity = "MER", .runs = 1, .gates = 0, .boats = 50, .seconds = 7000}}};
    for (const auto& [menu, shape] : races)
        for (FullRace race(shape);
            const QString kind : {"PARTICIPANT", "DEPART_CATEGORIE", "RESULTAT_COURSE", "RESULTAT_SCRATCH"}) {
            const QString key = (menu == "SLALOM" ? "SLALOM_" : "DES_") + kind;
            const QString name = QString("%1-%2-%3").arg(menu).arg(shape.runs).arg(kind);
            SCOPED_TRACE(qPrintable(name));
            const ReportDocument& document = Print(race.base, menu, key);
            ExpectGoodPages(document, name);
            ExpectNoHeadingAtTheFoot(document);

            const auto classic = Desk().Print(race.base, key);
            ExpectSameBoats(RowsOf(document, key), RowsOf(classic->document, key), kind.startsWith("RESULTAT"));
        }
}

TEST_F(MenuReports, AStartListHasNoHoursThatTheRunBeforeStillDecides)
{
    FullRace race({.boats = 20});
    race.driver.Execute("Update Epreuve_Manche Set type_liste_depart = 1 Where Code_manche = 2");
    race.driver.Execute("Update Resultat_Manche Set Tps_chrono = Null Where Code_coureur = "
                        "(Select Max(Code_coureur) From Resultat)");
    const QString key = "SLALOM_DEPART_CATEGORIE";
    const TextRows rows = RowsOf(Print(race.base, "SLALOM", key), key);
    EXPECT_EQ(rows.size(), 20);
    for (const QStringList& cells : rows) {
        EXPECT_NE(cells.value(3), "");
        EXPECT_EQ(cells.value(4), "");
    }
}

TEST_F(MenuReports, AResultBeforeTheEndHasItsPlacesAndSaysSo)
{
    FullRace race({.boats = 12});
    race.driver.Execute("Delete From Resultat_Manche Where Code_manche = 2");
    const QString key = "SLALOM_RESULTAT_SCRATCH";
    const ReportDocument& document = Print(race.base, "SLALOM", key);
    EXPECT_TRUE(LinesOf(document).contains("Après la manche 1"));
    ExpectSameBoats(RowsOf(document, key), RowsOf(Desk().Print(race.base, key)->document, key), 1);
}

TEST_F(MenuReports, AFreestyleIsListedByItsPlacesWithTheTotalsOfItsPhases)
{
    const FullFreestyle race({firstLevel, finalLevel}, 30);
    const QString key = "FRE_RESULTAT_COURSE";
    const ReportDocument& document = Print(race.base, "FREESTYLE", key);
    ExpectGoodPages(document, key);
    EXPECT_TRUE(LinesOf(document).contains("Clt|Dos|Bateau|Club|Élim.|Finale"));
    TextRows rows = RowsOf(document, key),
             classic = RowsOf(Desk().Print(race.base, "FRE_RESULTAT")->document, "FRE_RESULTAT");
    for (TextRows* boats : {&rows, &classic}) // the categories stand in another order
        std::ranges::stable_sort(*boats, {}, [](const QStringList& cells) { return cells.value(1).toInt(); });
    ExpectSameBoats(rows, classic, 1);
    ExpectGoodPages(Print(race.base, "FREESTYLE", "FRE_PARTICIPANT"));
}

TEST_F(MenuReports, HoldTheWholeRemarkAsLongAsBoatsHaveRoom)
{
    FullRace race({.boats = 30});
    const QString key = "SLALOM_RESULTAT_SCRATCH";
    for (const int lines : {12, 200}) {
        QStringList remark;
        for (int line = 1; line <= lines; ++line) remark << QString("%1.").arg(line);
        race.base.GetTableRecord("Evenement")->SetString("Remarque", remark.join('\n'));
        EXPECT_TRUE(race.driver.UpdateCell(*race.base.GetTable("Evenement"), -1, "Remarque"));
        const ReportDocument& document = Print(race.base, "SLALOM", key);
        ExpectGoodPages(document);
        EXPECT_EQ(LinesOf(document, 1).contains(remark.last()), lines == 12);
        EXPECT_GE(BodyOf(document, 1).size(), 5);
    }
}

TEST_F(MenuReports, AStartAtZeroIsPrintedAndNoStartIsEmpty)
{
    FullRace race({.boats = 10});
    race.driver.Execute("Update Epreuve_Manche_Categorie Set Heure_depart = 0");
    race.driver.Execute("Delete From Epreuve_Manche_Categorie Where Code_critere = 'K1HS'");
    race.driver.Execute("Update Epreuve_Manche Set Heure_depart = Null, Duree_inter_depart = Null");
    race.base.InitCurrentEvent();
    const QString key = "SLALOM_DEPART_CATEGORIE";
    const TextRows rows = RowsOf(Print(race.base, "SLALOM", key), key);
    ASSERT_EQ(rows.size(), 10);
    EXPECT_EQ(rows.first()[3] + '|' + rows.last()[3], "00h00:00|");
}

TEST_F(MenuReports, TakeTheirPaperMarginsFontsAndLogosFromTheSettings)
{
    FullRace race({.boats = 60});
    const QString key = "SLALOM_RESULTAT_COURSE", logo = home.Picture("sponsor.png", {400, 100});
    home.Write("EDITION_SLA.INI",
        "[PAGE]\nLogoPage2=LOGO1\n[LOGO1]\nLOGO1=.\\sponsor.png|200|50|400||3||\n"
        "[SLALOM_RESULTAT_COURSE::PAGE]\nFORMAT=11\nORIENTATION=2\n[SLALOM_RESULTAT_COURSE::MARGIN]\nLEFT=254\nTOP=40\n"
        "[SLALOM_RESULTAT_COURSE::CONTEXT]\nEveryRow='Courier New' S 8 BORDER\n");
    const ReportDocument& document = Print(race.base, "SLALOM", key);
    EXPECT_EQ(document.GetPageMillimetres(), QSizeF(210, 148));
    const auto& objects = document.FindPage(2)->GetData();
    EXPECT_EQ(objects[0]->GetRect().ToQRect(), QRect(567, 19, 151, 38)) << "1500, 50, 1900, 150";
    const auto& cell = dynamic_cast<CReportEntityLabel&>(**std::ranges::find(objects, key, &CDiagramEntity::section));
    EXPECT_EQ(cell.GetRect().left, 96);
    EXPECT_EQ(cell.font.name, "Courier New");
    EXPECT_TRUE(cell.border.on);

    home.Write("EDITION_SLA.INI", "[SLALOM_RESULTAT_COURSE::CONTEXT]\nEveryRow='Arial' S 9 BORDER\n");
    profile().Write("Edition", {{"Logo2", logo}, {"Bandeau", logo}});
    ExpectGoodPages(Print(race.base, "SLALOM", key), "framed");
    profile().Write("Edition", {{"Logo2", ""}, {"Bandeau", ""}});

    home.Write("EDITION_SLA.INI", "[MARGIN]\nLEFT=1600\n");
    WillRead("Les marges ne laissent pas de place");
    EXPECT_FALSE(MenuEntryReport(race.base, "SLALOM", key).Print(key));
}

TEST_F(MenuReports, AFileHasItsTitlesOnceAndTheCategoryOfEachBoat)
{
    const QString key = "SLALOM_PARTICIPANT";
    FullRace race({});
    WillRead("Fichier créé");
    const QStringList rows = Exported(race.base, key, {key, key + "::LABEL"});
    ASSERT_EQ(rows.size(), 1 + 120);
    EXPECT_TRUE(rows[0].endsWith(";Dos;Bateau;Club;Points")) << qPrintable(rows[0]);
    EXPECT_TRUE(rows.last().startsWith("K1PAT;220;")) << qPrintable(rows.last());

    WillRead("Aucune ligne à exporter");
    EXPECT_EQ(Exported(FullRace({.boats = 0}).base, key, {}), rows) << "the old file stays";
}

TEST_F(MenuReports, TheReferenceNamesWhatExistsAndItsExampleRuns)
{
    EnterLuaModule(SettingsModule());
    ExpectInReference(LuaModules());

    FullRace race({.boats = 12});
    home.Write(
        "Clubs.lua", QTextDocumentFragment::fromHtml("<pre>" + ReferencePart("pre", "exemple")).toPlainText().toUtf8());
    report = std::make_unique<CLuaReport>(nullptr, race.base);
    ASSERT_TRUE(report->script.RunFile(FindFile("Clubs.lua")) && report->Print({}));
    EXPECT_TRUE(RowsOf(report->GetPreviews()[0]->document, "EDITION").contains({"CK Vallon", "3"}));
}
