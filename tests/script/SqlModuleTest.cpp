#include "script/Scripts.h"

using namespace std::chrono_literals;

namespace {

struct SqlModule : Scripts {
    SqlModule()
    {
        database.AddCompetition("SLA", 2, 2);
        for (int bib : {1, 2, 3}) {
            const QString code = QString("K1H%1").arg(bib);
            database.AddBoat(code, bib, "K1HS", {{"Club", bib == 2 ? "L'Hôte ?" : "Pau"}});
            database.AddRun(code, 1, {{"Penalite", "00"}, {"Tps_chrono", 70000 - bib * 1000}});
            database.AddRun(code, 2, {{"Penalite", "00"}, {"Tps_chrono", bib == 3 ? int(ChronoAbandon) : 60000}});
        }
    }

    void Expect(std::initializer_list<std::pair<const char*, const char*>> cases, const QString& before = {})
    {
        for (const auto& [text, expected] : cases) {
            const QString answer = Answer(before + ' ' + text);
            EXPECT_EQ(answer.startsWith("Erreur dans") ? answer.section('\n', 1, 1) : answer, expected) << text;
        }
    }
};

}

TEST_F(SqlModule, BindsValuesAndGivesTheReasonOfAFailure)
{
    Expect(
        {
            {R"(return Cell("Select Dossard From Resultat Where Club = ?", "L'Hôte ?"))", "2"},
            {R"(return Cell("Select count(*) From Resultat Where Club = ?", "x' Or '1' = '1"))", "0"},
            {R"(return Cell("Select '?' || ? -- l'eau ?\n || ?", "#a", 12))", "?#a12"},
            {R"(return Cell("Select 1-?", -2), Cell("Select ? Is Null", nil), Cell("Select ?", 0.25))", "3|1|0.25"},
            {R"(return sql.Select("Select * From Rien"))", "nil|Erreur n° 1 : no such table: Rien"},
            {R"(return sql.Execute("Delete From Rien"))", "nil|Erreur n° 1 : no such table: Rien"},
            {R"(return sql.Execute("Update Resultat Set Club = ?", "; Begin"), Cell("Select Club From Resultat"))",
                "true|; Begin"},
            {R"(sql.Select("Select ?, ?", 1))", "la requête attend 2 valeur(s), et non 1"},
            {R"(sql.Execute("Delete From Ini; /**/ BEGIN"))", "un script ne peut ni ouvrir ni fermer une transaction"},
            {R"(sql.Execute("SET AUTOCOMMIT = 0"))", "un script ne peut ni ouvrir ni fermer une transaction"},
        },
        "local function Cell(...) return sql.GetCell(assert(sql.Select(...)), 0, 0) end");
    EXPECT_TRUE(database.driver.GetEngine().showErrors);
}

TEST_F(SqlModule, StopsAQueryThatNeverEnds)
{
    CLuaVirtualMachine::timeLimit = 50ms;
    const QString answer =
        Answer("sql.Select [[With Recursive n(i) As (Select 1 Union All Select i From n) Select max(i) From n]] "
               "sql.Execute 'Delete From Resultat'");
    EXPECT_TRUE(answer.contains("arrêté")) << qPrintable(answer);
    EXPECT_EQ(database.driver.SelectInt("Select count(*) From Resultat"), 3);
}

TEST(MySqlScripts, QueriesWithBoundValuesAndALimit)
{
    Database database(CSqlDriver::MySql);
    QTemporaryDir folder;
    CLuaEngine engine(nullptr, "report", &database.base);
    ASSERT_TRUE(SaveFile(folder.filePath("a.lua"), R"(
        assert(sql.Execute("Insert Into Pagaie (Code, Libelle) Values (?, ?); Update Pagaie Set Valeur = ?", "X", "l'été \\", -2))
        local rows = assert(sql.Select("Select Libelle, Valeur From Pagaie Where Code = ?", "X"))
        report.answer = table.concat({sql.GetEngineName(), sql.GetCell(rows, 0, 0), sql.GetCellInt(rows, 0, 1),
            sql.GetCell(sql.Select "Select @@max_statement_time", 0, 0), (select(2, sql.Select "Select Rien"))}, "|"))"));
    ASSERT_TRUE(engine.script.RunFile(folder.filePath("a.lua")));
    const QString answer = engine.script.Get("answer").ToText();
    EXPECT_TRUE(answer.startsWith("MySQL|l'été \\|-2|10.00|Erreur 1054")) << qPrintable(answer);
}

TEST_F(SqlModule, GivesTheRaceAndItsComputedResults)
{
    database.base.currentRun = 2;
    Expect({
        {"local t = sql.GetResults() sql.OrderBy(t, 'Clt, Dossard') "
         "return sql.GetCell(t, 0, 'Dossard'), sql.GetCell(t, 0, 'Tps'), sql.GetCellInt(t, 0, 'Tps'), sql.GetCell(t, "
         "2, 'Tps')",
            "2|128,00|128000|Abd"},
        {"return sql.GetNbRows(sql.GetResults(1)), sql.GetCurrentRun(), sql.GetNbRuns()", "3|2|2"},
        {"sql.GetResults(3)", "la course n'a pas de manche 3"},
        {"return sql.GetField('Evenement', 'Code_activite'), sql.GetFieldInt('Epreuve', 'Nombre_de_manche')", "SLA|2"},
        {"return sql.GetTable 'Age' == sql.GetTable 'Age', sql.GetTable 'Rien'", "true|nil"},
        {"local copy = sql.CopyEvent(sql.GetIdEvenement(), true) "
         "return sql.GetNbRows(sql.Select('Select * From Resultat Where Code_evenement = ?', copy)), copy ~= "
         "sql.GetIdEvenement()",
            "3|true"},
        {"return sql.CopyEvent(999)", "nil|compétition inconnue"},
    });
}

TEST_F(SqlModule, BuildsSortsAndRanksATable)
{
    Expect(
        {
            {"sql.SetRanking(t, 'Clt', 'Tps') return Column 'Nom', Column 'Clt'", "C,A,B,D|1,2,2,4"},
            {"sql.SetRanking(t, 'Clt', 'Pts Desc', true, 'Tps > 60000') return Column 'Clt'", "2,1,,3"},
            {"sql.OrderBy(t, 'Pts Desc') return Column 'Pts', Column 'Tps'",
                "9.50,3.00,2.25,1.00|1:00.00,1:02.50,1:02.50,1:10.00"},
            {"sql.OrderRandom(t, 5) local drawn = Column 'Nom' sql.OrderBy(t, 'Nom') return drawn ~= Column 'Nom', "
             "Column 'Nom'",
                "true|A,B,C,D"},
            {"sql.SetCell(t, 0, 'Tps', '1:05.00') sql.SetCell(t, 0, 0, 12) sql.SetCell(t, 0, 'Pts', nil) "
             "return sql.GetCellInt(t, 0, 'Tps'), sql.GetCellInt(t, 0, 0), sql.IsCellNull(t, 0, 'Pts'), "
             "sql.GetCellDouble(t, 0, 'Pts')",
                "65000|12|true|0"},
            {"return sql.GetCell(t, 4, 0), sql.GetCell(t, -1, 1), sql.FindRow(t, 'Nom', 'C'), sql.GetColumnTitle(t, 1)",
                "||2|Temps"},
            {"return sql.GetNbRows(sql.SelectRows(t, 'Pts > 2'))", "3"},
            {"sql.GetCell(t, 0, 'tps')", "la table n'a pas de colonne tps"},
            {"sql.SetCell(t, 4, 0, 1)", "la table n'a pas de ligne 4"},
            {"sql.OrderBy(t, 'Tps, Rien')", "ordre illisible : Tps, Rien"},
        },
        R"(local t = sql.NewTable()
        sql.AddColumn(t, "Nom") sql.AddColumn(t, "Tps", "chrono", "Temps", "%-1m%2s.%2f")
        sql.AddColumn(t, "Pts", "double") sql.AddColumn(t, "Clt", "clt")
        sql.AddRow(t, "A", 62500, 2.25) sql.AddRow(t, "B", 62500, 3) sql.AddRow(t, "C", 60000, 9.5) sql.AddRow(t, "D", 70000, 1)
        local function Column(name)
            local texts = {}
            for row = 0, sql.GetNbRows(t) - 1 do texts[row + 1] = sql.GetCell(t, row, name) end
            return table.concat(texts, ",")
        end)");
}

TEST_F(SqlModule, ReadsTheTablesOfABoardButCannotChangeThem)
{
    auto ranking = database.driver.SelectTable("Select Dossard From Resultat Order By Dossard");
    engine.machine.SetGlobal(
        "globalindex_ranking", engine.machine.handles.Follow<const CSqlTable>([&] { return ranking.get(); }));
    EXPECT_EQ(Answer("return sql.GetCell(sql.GetRanking(), 2, 'Dossard'), sql.GetOnRace()"), "3|nil");
    EXPECT_TRUE(Answer("sql.OrderBy(sql.GetRanking(), 'Dossard Desc')").contains("copie modifiable"));
    ranking.reset();
    EXPECT_TRUE(Answer("sql.GetNbRows(sql.GetRanking())").contains("il faut une table de sql"));
}

TEST_F(SqlModule, ShowsATableUnlessATransactionIsOpen)
{
    const QString show = "sql.ShowTable(sql.Select 'Select * From Resultat')";
    WillUse([](QDialog& dialog) { dialog.reject(); });
    EXPECT_EQ(Answer(show), "");
    const Transaction transaction(database.driver);
    EXPECT_TRUE(Answer(show).contains("pendant une transaction"));
}
