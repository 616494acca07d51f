#include "editions/settings/EditionSettings.h"
#include "core/Folders.h"
#include "editions/settings/LayoutFile.h"
#include "Fixture.h"
#include "Printed.h"

namespace {

struct SettingsFile : OwnHome, CEditionSettings {
    explicit SettingsFile(const QByteArray& text)
    {
        OwnHome::Write("a.ini", text);
        OpenOwn("A.INI");
    }
};

}

TEST(EditionSettings, AReportKeepsOnlyWhatDiffers)
{
    SettingsFile file("[MARGIN]\nLEFT=150\nTOP=haut\n[RESULTAT::MARGIN]\nLEFT=200\n");
    EXPECT_EQ(file.GetMarginLeft(), 150);
    EXPECT_EQ(file.GetMarginTop(), 100);
    file.SetPrefix("RESULTAT");
    EXPECT_EQ(file.GetMarginLeft(), 200);

    file.SetMarginLeft(150);
    EXPECT_EQ(file.GetMarginLeft(), 150) << "at once";
    file.SetPageFormat(11);
    file.SetContextEveryRow("'Arial Narrow' S 10 VCE");
    file.SetContextHeader("'Arial' S 20");
    ASSERT_TRUE(file.Save() && file.LoadFile());
    EXPECT_EQ(file.GetKeys("RESULTAT::MARGIN"), QStringList());
    EXPECT_EQ(file.GetKeys("RESULTAT::CONTEXT"), QStringList("HEADER"));
    EXPECT_EQ(file.GetPageFormat(), 11);

    file.SetPrefix({});
    EXPECT_EQ(file.GetPageFormat(), 9);
    file.SetMarginRight(100);
    EXPECT_TRUE(file.HasKey("MARGIN", "RIGHT"));
}

TEST(EditionSettings, AShippedFileIsSavedAsTheUsersOwn)
{
    const OwnHome home;
    for (const int margin : {100, 123}) {
        CEditionSettings file;
        ASSERT_TRUE(file.OpenOwn("EDITION_SLA.INI"));
        EXPECT_EQ(file.GetMarginLeft(), margin);
        file.SetMarginLeft(123);
    }
    EXPECT_TRUE(CIniDocument(HomeFolder() + "EDITION_SLA.INI").HasSection("SLALOM_RESULTAT_COURSE"));
    EXPECT_EQ(CIniDocument(ProgramFolder() + "EDITION_SLA.INI").GetInt("MARGIN", "LEFT"), 100);
}

TEST(EditionSettings, LogosStandByTheirAnchor)
{
    const std::pair<const char*, const char*> cases[] = {{"100|50|400|200|1", "100 50 500 250"},
        {"50|50|400|200|2", "900 50 1300 250"},
        {"100|50|400|200|3", "1600 50 2000 250"},
        {"100|50|400|200|4", "1600 1435 2000 1635"},
        {"100|50|400|200|5", "1600 2720 2000 2920"},
        {"0|50|400|200|6", "850 2720 1250 2920"},
        {"100|50|400|200|7", "100 2720 500 2920"},
        {"100|-50|400|200|8", "100 1335 500 1535"},
        {"0|0|400|200|9", "850 1385 1250 1585"},
        {"100|50|400|200|12", "100 50 500 250"},
        {"100|||0|2", "100 0 2000 999990"},
        {"100|50", "100 50 999990 999990"}};
    for (const auto& [line, place] : cases) {
        SettingsFile file("[LOGO1]\nName=Un\nLogo1=.\\logos\\orpa.jpg|" + QByteArray(line) + "|\nLOGO2=\n");
        file.LoadLogos("LOGO1");
        file.ComputeLogoPositions(2100, 2970);
        ASSERT_EQ(file.logos.GetNbRows(), 1);
        EXPECT_EQ(file.logos.GetCell(0, "Ref"), ProgramFolder() + "logos/Orpa.jpg");
        EXPECT_EQ(file.logos.SelectColumns("x,y,x2,y2")->RowText(0, " ").trimmed(), place) << line;
    }
}

TEST(EditionSettings, ThePictureGivesTheSizeThatALogoLacks)
{
    SettingsFile file("[PAGE]\nLogoPage2=LOGO4\n[LOGO4]\nLOGO1=.\\a.png|100|0|||3||\nLOGO2=.\\lost.png|0|0|||1||\n"
                      "LOGO3=.\\a.png|0|100||300|7||\n");
    file.Picture("a.png", {192, 96});
    EXPECT_TRUE(file.PlaceLogos(1, {2100, 2970}).empty());
    const auto logos = file.PlaceLogos(3, {2100, 2970});
    ASSERT_EQ(logos.size(), 2);
    EXPECT_EQ(logos[0].place, (PageRect{1492, 0, 2000, 254}));
    EXPECT_EQ(logos[1].place, (PageRect{0, 2570, 600, 2870}));
}

TEST(EditionSettings, ALogoBehindAGapInTheKeysIsNotStoredTwice)
{
    SettingsFile file("[LOGO1]\nName=Un\nLOGO1=a.png|\nLOGO5=b.png|\n");
    file.SetLogoLines("LOGO1", file.GetLogoLines("LOGO1"));
    EXPECT_EQ(file.GetKeys("LOGO1"), QStringList({"NAME", "LOGO1", "LOGO2"}));
}

TEST(LayoutFile, IsNamedAfterTheActivity)
{
    for (const auto& [activity, total, name] : {std::tuple{"SLA", "S", "EDITION_SLA.INI"},
             {"SLA", "M", "EDITION_SLA2.INI"},
             {"DES", "M", "EDITION_DES.INI"}}) {
        Database database;
        database.AddCompetition(activity);
        database.base.GetTableRecord("Epreuve")->SetString("Calcul_Total", total);
        EXPECT_EQ(EditionFileName(database.base), name);
        EXPECT_EQ(EditionFileName(database.base, false), QString("EDITION_%1.PER").arg(activity));
    }
}

TEST(LayoutFile, AKeyComesFromTheSectionThenTheDefaultsThenTheSettings)
{
    SettingsFile file("[MARGIN]\nLEFT=130\nRIGHT=140\n[A::PAGE]\nORIENTATION=2\n[A::CONTEXT]\nRupture=S 15\n"
                      "[DEFAULT]\nSautLigne=30\nRightMargin=70\nOrderBy=Club\nColumn1=Club\nColumn2=Age\n"
                      "[A]\nTitre=R\xE9sultats\nOrderBy=Tps\nSautLigne=beaucoup\nColumn1= Dossard |N\xB0|r|-120\n");
    const ReportDefinition a = ReadLayout(file, "A"), other = ReadLayout(file, "B");
    EXPECT_EQ(a.titre, "Résultats");
    EXPECT_EQ(a.orderBy, "Tps");
    EXPECT_EQ(a.sautLigne, 30);
    EXPECT_EQ(a.firstMargins, (PageMargins{100, 70, 100, 100}));
    EXPECT_EQ(a.nextMargins, (PageMargins{130, 70, 100, 100}));
    EXPECT_EQ(a.fntRupture, "S 15");
    EXPECT_TRUE(a.piedPage && !a.entetePlus && !a.portrait && other.portrait);
    ASSERT_EQ(a.columns.size(), 1);
    EXPECT_EQ(a.columns[0].code + a.columns[0].label + a.columns[0].justification, "DossardN°R");
    EXPECT_EQ(a.columns[0].value, -120);
    ASSERT_EQ(other.columns.size(), 2);
    EXPECT_EQ(other.columns[1].label, "Age");
}

TEST(LayoutFile, AColumnThatWasTakenOutDropsNoOther)
{
    SettingsFile file("[A]\nColumn1=Club\nColumn10=Tps\nColumn3=Age\n");
    const auto columns = [&] {
        QStringList codes;
        for (const CEditionCourse& column : ReadLayout(file, "A").columns) codes << column.code;
        return codes.join(' ');
    };
    EXPECT_EQ(columns(), "Club Age Tps");
    ReportDefinition layout = ReadLayout(file, "A");
    layout.columns.pop_back();
    WriteLayout(file, "A", layout);
    EXPECT_EQ(columns(), "Club Age");
}
