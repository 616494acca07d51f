// Rows between a file and tables in memory, beside the same work on the bare library.
#include "data/engines/SqlSqlite.h"
#include "Fixture.h"
#include <benchmark/benchmark.h>
#include <QCoreApplication>
#include <sqlite3.h>

namespace {

using Statement = std::unique_ptr<sqlite3_stmt, decltype(&sqlite3_finalize)>;
Statement Prepare(sqlite3* database, const char* text)
{
    sqlite3_stmt* statement = nullptr;
    if (sqlite3_prepare_v2(database, text, -1, &statement, nullptr) != SQLITE_OK) std::abort();
    return {statement, sqlite3_finalize};
}

void Fill(CSqlRecord& record, int row)
{
    for (int c = 0; c < record.GetNbFields(); ++c) {
        CSqlData& value = record.GetField(c)->GetData();
        if (c % 3 == 2 && record.GetField(c)->GetFlags() & CSqlField::AcceptsNull) value.SetNull();
        else if (value.GetType() == CSqlData::Long) value.SetLong(row + c);
        else if (value.GetType() == CSqlData::Double) value.SetDouble((row + c) / 8.0);
        else if (value.IsDate()) value.SetPlainText("2009/07/14");
        else value.SetPlainText(QString("Eaux vives n° %1").arg(row * c % 997));
    }
}

// 5,000 boats with the 60 columns of a result and its run.
struct Boats : Database {
    Boats()
    {
        for (const char* part : {"Resultat", "Resultat_Manche"})
            for (int c = 0; c < base.GetTable(part)->GetNbColumns(); ++c) {
                CSqlField field = *base.GetTable(part)->GetColumn(c);
                field.SetName(field.GetName() + QString::number(table.GetNbColumns()));
                table.AddColumn(std::move(field));
            }
        driver.Execute(driver.GetEngine().GetCreateTableText(table));
        for (int row = 0; row < 5000; ++row) {
            Fill(table.GetRecord(), row);
            table.AddRow();
        }
        driver.InsertAllRows(table);
        sqlite3_open(path.toUtf8(), &bare);
    }
    ~Boats() { sqlite3_close(bare); }
    sqlite3* bare = nullptr;
    CSqlTable table{"Bateaux"};
};

void LoadBoats(benchmark::State& state)
{
    Boats boats;
    for (auto _ : state)
        if (boats.driver.ReloadTable(boats.table) != 5000) state.SkipWithError("rows are missing");
}

void LoadBoatsBare(benchmark::State& state)
{
    Boats boats;
    for (auto _ : state) {
        const Statement rows = Prepare(boats.bare, "Select * From Bateaux");
        while (sqlite3_step(rows.get()) == SQLITE_ROW)
            for (int c = 0; c < sqlite3_column_count(rows.get()); ++c) switch (sqlite3_column_type(rows.get(), c)) {
                case SQLITE_INTEGER: benchmark::DoNotOptimize(sqlite3_column_int(rows.get(), c)); break;
                case SQLITE_FLOAT: benchmark::DoNotOptimize(sqlite3_column_double(rows.get(), c)); break;
                default: benchmark::DoNotOptimize(sqlite3_column_text(rows.get(), c));
                }
    }
}

// 60,000 licensees in one transaction.
struct Licensees : Database {
    Licensees()
    {
        for (int row = 0; row < 60000; ++row) {
            Fill(table.GetRecord(), row);
            table.AddRow();
        }
    }
    CSqlTable& table = *base.GetTable("Liste_Coureur");
};

void InsertLicensees(benchmark::State& state)
{
    Licensees licensees;
    for (auto _ : state) {
        if (!licensees.driver.InsertAllRows(licensees.table)) state.SkipWithError("refused");
        state.PauseTiming();
        licensees.driver.Execute("Delete From Liste_Coureur");
        state.ResumeTiming();
    }
}

void InsertLicenseesBare(benchmark::State& state)
{
    Licensees licensees;
    const int columns = licensees.table.GetNbColumns();
    std::vector<std::pair<int, QByteArray>> values;
    for (int row = 0; row < licensees.table.GetNbRows(); ++row)
        for (int c = 0; c < columns; ++c) {
            const CSqlData& value = *licensees.table.GetCellData(row, c);
            const bool number = value.GetType() == CSqlData::Long;
            values.emplace_back(number ? value.GetLong() : 0, number ? QByteArray() : value.GetPlainText().toUtf8());
        }
    const QByteArray insert =
        "Insert Into Liste_Coureur Values (" + QByteArray("?,").repeated(columns).chopped(1) + ")";
    sqlite3* bare = nullptr;
    sqlite3_open(licensees.path.toUtf8(), &bare);
    for (auto _ : state) {
        sqlite3_exec(bare, "Begin Immediate", nullptr, nullptr, nullptr);
        {
            const Statement statement = Prepare(bare, insert);
            for (size_t i = 0; i < values.size(); ++i) {
                const auto& [number, text] = values[i];
                const int parameter = int(i) % columns + 1;
                if (text.isNull()) sqlite3_bind_int(statement.get(), parameter, number);
                else sqlite3_bind_text(statement.get(), parameter, text, int(text.size()), SQLITE_STATIC);
                if (parameter < columns) continue;
                if (sqlite3_step(statement.get()) != SQLITE_DONE) state.SkipWithError("refused");
                sqlite3_reset(statement.get());
            }
        }
        sqlite3_exec(bare, "Commit", nullptr, nullptr, nullptr);
        state.PauseTiming();
        sqlite3_exec(bare, "Delete From Liste_Coureur", nullptr, nullptr, nullptr);
        state.ResumeTiming();
    }
    sqlite3_close(bare);
}

BENCHMARK(LoadBoatsBare)->Unit(benchmark::kMillisecond);
BENCHMARK(LoadBoats)->Unit(benchmark::kMillisecond);
BENCHMARK(InsertLicenseesBare)->Unit(benchmark::kMillisecond);
BENCHMARK(InsertLicensees)->Unit(benchmark::kMillisecond);

}

int main(int argc, char** argv)
{
    QCoreApplication app(argc, argv);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
