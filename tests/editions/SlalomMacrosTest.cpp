#include "editions/slalom/SlalomMacros.h"
#include "editions/reports/CommonColumns.h"
#include "editions/reports/ReportCourse.h"
#include "Fixture.h"
#include "User.h"

namespace {

// Two categories over three runs, of which the second is printed.
struct ThreeRuns : Database {
    explicit ThreeRuns(CSqlDriver::Code engine = CSqlDriver::Sqlite) : Database(engine)
    {
        AddCompetition("SLA", 3, 1);
        Add(1, "C1", {120000, 110000, 90000}, "0");
        Add(2, "C1", {100000, 119000, 120000}, "2");
        Add(3, "K1", {80000, 100000, 200000}, "0");
        Add(4, "K1", {90000, ChronoAbandon, 95000}, "0");
        driver.Execute("Update Resultat Set Point = 85.5, Numero_club = '0701', Club = 'CKV' Where Dossard = 1");
        results.LoadEveryBoat(base);
        results.OrderBy("Dossard");
    }
    void Add(int bib, const QString& category, const std::vector<int>& times, const char* gates)
    {
        const QString code = "B" + QString::number(bib);
        AddBoat(code, bib, category, {{"Sexe", "H"}});
        for (int run = 1; run <= 3; ++run)
            AddRun(code, run, {{"Tps_chrono", times[size_t(run - 1)]}, {"Penalite", gates}});
    }

    QString Cells(const QString& column) const
    {
        QStringList rows;
        for (int row = 0; row < results.GetNbRows(); ++row) {
            QStringList members;
            for (int source : SourcesOf(results, column)) members << PrintedText(results, row, source).simplified();
            rows << members.join('+');
        }
        return rows.join('|');
    }
    QString Expand(const QString& macro)
    {
        ReportDefinition layout;
        layout.columns = {{macro, 5, {}, {}}};
        ResolveAliases(layout);
        ExpandSlalomColumns(layout.columns, results, 2, results.GetColumnIndex("Code_categorie"));
        FillCategoryRankTexts(results, layout.columns);
        results.OrderBy("Dossard");
        return layout.columns[0].code + ": " + Cells(layout.columns[0].code);
    }
    CSqlTableChrono results;
};

void ExpectEveryMemberOfACrew(CSqlDriver::Code engine)
{
    ThreeRuns race(engine);
    race.driver.Execute("Replace Into Pagaie Values ('PAGR', 'Pagaie rouge', 5)");
    race.base.GetTable("Pagaie")->RemoveAllRows();
    race.Insert("Liste_Coureur", {{"Matric", 7}, {"Origine", "2024"}, {"Pagaie_MER", "PAGR"}, {"Etat", "Validée"}});
    const auto add = [&](const char* boat, int number, Database::Values values) {
        race.Insert("Resultat_Equipe", {{"Code_evenement", 1}, {"Code_coureur", boat}, {"Numero", number}}, values);
    };
    add("B2", 2, {{"Nom", "ROUX"}, {"Prenom", "Zoé"}, {"Matric", 7}, {"Naissance", "2001/02/03"}});
    add("B2", 1, {{"Nom", "SANS"}, {"Prenom", "Licence"}});
    add("B4", 1, {{"Nom", "SEUL"}, {"Matric", 99}});
    EXPECT_EQ(
        race.Expand("@2LIGNES_IDENTITE_CONCURRENT"), "@2LIGNES_IDENTITE_CONCURRENT: +|SANS Licence+ROUX Zoé|+|SEUL+");
    EXPECT_EQ(race.Cells("@2LIGNES_NAISSANCE_CONCURRENT"), "+|+03/02/2001|+|+");
    EXPECT_EQ(race.Cells("@2LIGNES_PAGAIE_MER"), "+|+rouge|+|+");
    EXPECT_EQ(race.Cells("@2LIGNES_ETAT"), "+|+Validée|+|+");
    EXPECT_EQ(race.Expand("Nom"), "@2LIGNES_NOM: +|SANS+ROUX|+|SEUL+");
    EXPECT_EQ(race.Expand("Prenom"), "@2LIGNES_PRENOM: +|Licence+Zoé|+|+");
}

}

TEST(SlalomMacros, Columns)
{
    const std::pair<const char*, const char*> cases[] = {{"@TPS_MANCHE", "Tps2: 110,00|121,00|100,00|Abd"},
        {"@TPS_CHRONO_MANCHE", "Tps_chrono2: 110,00|119,00|100,00|Abd"},
        {"@PENALITE_MANCHE", "PenaM2: 0|2|0|0"},
        {"@RANG_MANCHE", "Rang2: 1|2|3|4"},
        {"@CLT_MANCHE", "Clt2: 2|3|1|"},
        {"@CLTC_MANCHE", "Cltc2: 1|2|1|"},
        {"@CLTCAT_MANCHE", "CltCat2: 1/C1-H|2/C1-H|1/K1-H|"},
        {"@CLTCATSMALL_MANCHE", "CltCatS2: 1/C1|2/C1|1/K1|"},
        {"@CLTCAT_TOTAL", "CltCatT: 1/C1-H|2/C1-H|1/K1-H|"},
        {"@CLTCATSMALL_TOTAL", "CltCatST: 1/C1|2/C1|1/K1|"},
        {"@ECART", "Ecart2: 10,00|21,00||"},
        {"@ECART1", "Ecart1: 40,00|22,00||10,00"},
        {"@ECART_TOTAL", "Ecart: |25,00|60,00|"},
        {"@ECART_RUPTURE", "EcartRupture2: |11,00||"},
        {"@ECART_RUPTURE1", "EcartRupture1: 18,00|||10,00"},
        {"@ECART_RUPTURE_TOTAL", "EcartRupture: |25,00||"},
        {"@POURCENTAGE", "Pourcentage2: 110.0%|121.0%|100.0%|"},
        {"@POURCENTAGE_RUPTURE1", "PourcentageRupture1: 117.6%|100.0%|100.0%|112.5%"},
        {"@BEST_TIME", "@BEST_TIME: 90,00|102,00|80,00|90,00"},
        {"@BEST_2TIME", "Best2Time: 200,00|223,00|180,00|185,00"},
        {"@STRING_TPS_MANCHE", "@STRING_TPS2: 110,00 + 0 = 110,00|119,00 + 2 = 121,00|100,00 + 0 = 100,00|Abd"},
        {"@STRING_TPS4", "@STRING_TPS4: |||"},
        {"@VALEURCLT", "@VALEURCLT: (85.50)|||"},
        {"@NUMERO_ET_CLUB", "@NUMERO_ET_CLUB: 0701 CKV|||"},
        {"@VIDE2", "@VIDE: |||"},
        {"Identite", "Bateau: B1|B2|B3|B4"},
        {"Modif3", "Modif_manuel3: |||"},
        {"Comite_dept", "Comite_dept: |||"}};
    ThreeRuns race;
    for (const auto& [macro, printed] : cases) EXPECT_EQ(race.Expand(macro), printed);
    EXPECT_EQ(PointValueText("85"), "(  85)");
}

TEST(SlalomMacros, AShortGapOfALongRaceHasItsMinutes)
{
    Database race;
    race.AddCompetition("MAR", 1, 0);
    for (const auto& [boat, time] : {std::pair("A", 3600000), {"B", 3625000}, {"C", 7265000}}) {
        race.AddBoat(boat, 0, "K1");
        race.AddRun(boat, 1, {{"Tps_chrono", time}});
    }
    CSqlTableChronoLD results;
    results.LoadEveryBoat(race.base);
    results.OrderBy("Tps");
    std::vector<CEditionCourse> columns{{"@ECART_TOTAL", 8, {}, {}}};
    ExpandSlalomColumns(columns, results, 1, -1);
    EXPECT_EQ(results.GetCell(1, "Ecart") + " " + results.GetCell(2, "Ecart"), "0:25.00 1h01:05.00");
}

TEST(SlalomMacros, WithoutGatesTheTimeStandsAlone)
{
    Database race;
    race.AddCompetition("DES", 1, 0);
    race.AddBoat("A", 1, "K1");
    race.AddRun("A", 1, {{"Tps_chrono", 851040}});
    CSqlTableChronoLD results;
    results.LoadEveryBoat(race.base);
    std::vector<CEditionCourse> columns{{"@STRING_TPS1", 20, {}, {}}};
    ExpandSlalomColumns(columns, results, 1, -1);
    EXPECT_EQ(results.GetCell(0, "@STRING_TPS1").trimmed(), results.GetCell(0, "Tps1"));
}

TEST(SlalomMacros, AGroupThatComesTwiceHasTwoBestTimes)
{
    ThreeRuns race;
    race.results.SwapRows(1, 2);
    EXPECT_EQ(race.Expand("@POURCENTAGE_RUPTURE1"), "PourcentageRupture1: 100.0%|100.0%|100.0%|100.0%");
}

TEST(SlalomMacros, Orders)
{
    ThreeRuns race;
    for (auto [order, bibs] : {std::pair<QString, QString>{"@RANG_MANCHE_DESC", "4|3|2|1"},
             {"@TPS_MANCHE", "3|1|2|4"},
             {"@CLTC_MANCHE,Dossard DESC", "3|1|2|4"},
             {"@PENALITE_MANCHE DESC,Dossard", "2|1|3|4"},
             {"@BEST_2TIME", "3|4|1|2"}}) {
        ApplySlalomOrder(order, race.results, 2);
        EXPECT_EQ(race.Cells("Dossard"), bibs) << qPrintable(order);
    }
    EXPECT_EQ(race.Cells("Clt"), "1|2|3|4") << "by the two best runs";
    EXPECT_EQ(race.Cells("Tps"), "380,00|Abd|320,00|345,00") << "still the total";
}

TEST(CrewColumns, ShowEveryMember) { ExpectEveryMemberOfACrew(CSqlDriver::Sqlite); }
TEST(MySqlCrewColumns, ShowEveryMember) { ExpectEveryMemberOfACrew(CSqlDriver::MySql); }
