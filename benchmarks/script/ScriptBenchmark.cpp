#include "Bench.h"
#include "core/Folders.h"
#include "designer/preview/Previews.h"
#include "Fixture.h"
#include "script/LuaReport.h"
#include <malloc.h>

static QString Written(const QString& name, const QByteArray& text)
{
    Require(SaveFile(TemporaryFolder() + name, text), "write a script");
    return TemporaryFolder() + name;
}

// In the table of a race's results, with its hundred columns.
static void MeasureCells(const CBase& base)
{
    CLuaReport report(nullptr, base);
    report.machine.Protect([](lua_State* state) {
        const auto bare = [](lua_State* caller) { return lua_pushinteger(caller, 1), 1; };
        lua_register(state, "Bare", bare);
    });
    Require(report.script.RunFile(Written("cells.lua", R"(
        local results = sql.GetResults()
        function report.Read(name, column, byNumber)
            local Function = sql[name] or Bare
            if byNumber then column = sql.GetColumnIndex(results, column) end
            for _ = 1, 1000 do
                for row = 0, 299 do Function(results, row, column) end
            end
        end)")),
        "load the script");
    const auto read = [&](const char* function, const char* column, bool byNumber) {
        return [=, &report] { Require(report.script.Call("Read", {function, column, byNumber}).has_value(), "read"); };
    };
    for (const auto& [function, column] : {std::pair{"GetCell", "Bateau"}, {"GetCellInt", "Tps2"}})
        for (bool byNumber : {true, false})
            Compare(QString("300,000 times %1 of %2 by %3 (a bare C function)")
                        .arg(function, column, byNumber ? "number" : "name"),
                read(function, column, byNumber),
                read("", column, byNumber),
                Ratio(5));
}

static void MeasureMemory(const CBase& base)
{
    const QString script = Written("report.lua", R"(
        function report.print()
            local results, preview = sql.GetResults(), rdi.Open "Essai"
            for row = 0, 29 do rdi.WriteText(preview, sql.GetCell(results, row, "Bateau")) end
            return preview
        end)");
    const auto heapAfter = [&](int reports) {
        for (int i = 0; i < reports; ++i) {
            RunScript(nullptr, base, script);
            Require(OpenPreviewList().size() == 1, "open a report");
            CloseAllPreviews();
            QCoreApplication::processEvents();
        }
        return double(mallinfo2().uordblks) / 1024;
    };
    const double before = heapAfter(20); // fonts and icons are loaded
    Report({"growth of the heap over 1,000 reports", heapAfter(1000) - before, 0, "KB"}, AtMost(100));
}

void Measure()
{
    Database database;
    database.AddCompetition();
    Transaction transaction(database.driver);
    for (int bib = 1; bib <= 300; ++bib) {
        const QString code = "B" + QString::number(bib);
        database.AddBoat(code, bib, "K1HS", {{"Bateau", "MARTIN Zoé " + code}});
        database.AddRun(code, 2, {{"Tps_chrono", 90'000 + 10 * bib}, {"Penalite", QString(20, '0')}});
    }
    transaction.Commit();

    Report({"open and close a machine with all modules", Time([&] { CLuaEngine(nullptr, "report", &database.base); })},
        AtMost(2));
    MeasureCells(database.base);
    MeasureMemory(database.base);
}
