// A race of 5,000 boats in two runs: the rankings beside the database's own, the load beside the bare reading of its rows.
#include "results/Race.h"
#include "results/Ranks.h"
#include "results/RunTimes.h"
#include <benchmark/benchmark.h>
#include <QCoreApplication>
#include <sqlite3.h>

namespace {

constexpr int nbBoats = 5000;

struct Loaded : Race {
    Loaded() : Race("SLA", "Nombre_de_penalite = 20")
    {
        Execute("Update Epreuve_Manche Set Heure_depart = 36000000, Duree_inter_depart = 30000");
        Transaction filling(driver);
        Random random(1);
        const auto run = [&] { return Run{80000 + random.Next() * 2, "00200000000000000000"}; };
        for (int bib = 1; bib <= nbBoats; ++bib) Add(bib, "K1H" + QString::number(bib % 20), {run(), run()});
        filling.Commit();
        results.Load(base);
    }
    CSqlTableChrono results;
};

Loaded& TheRace()
{
    static Loaded race;
    return race;
}

// Reads every value of every row, as the library hands them out.
int ReadAll(sqlite3* database, const QString& query)
{
    sqlite3_stmt* statement = nullptr;
    int bytes = 0;
    sqlite3_prepare_v2(database, query.toUtf8(), -1, &statement, nullptr);
    while (sqlite3_step(statement) == SQLITE_ROW)
        for (int c = 0; c < sqlite3_column_count(statement); ++c) {
            benchmark::DoNotOptimize(sqlite3_column_text(statement, c));
            bytes += sqlite3_column_bytes(statement, c);
        }
    sqlite3_finalize(statement);
    return bytes;
}

class Connection {
public:
    Connection() { sqlite3_open(TheRace().path.toUtf8(), &database); }
    ~Connection() { sqlite3_close(database); }
    operator sqlite3*() const { return database; }

private:
    sqlite3* database = nullptr;
};

void Load(benchmark::State& state)
{
    Loaded& race = TheRace();
    for (auto _ : state) race.Load();
}

void LoadBaseline(benchmark::State& state)
{
    const Connection database;
    for (auto _ : state)
        for (const char* query : {"Select * From Resultat Order By Code_coureur",
                 "Select * From Resultat_Manche Order By Code_coureur, Code_manche"})
            benchmark::DoNotOptimize(ReadAll(database, query));
}

void Rankings(benchmark::State& state)
{
    for (auto _ : state) ComputeRankings(TheRace().results);
}

void RankingsBaseline(benchmark::State& state)
{
    const Connection database;
    const CSqlTableChrono& results = TheRace().results;
    static constexpr const char* columns[] = {"Tps_chrono", "Tps_chrono1", "Tps_chrono2", "Tps", "Tps1", "Tps2"};
    QStringList names, ranks;
    for (const char* column : columns) {
        names << column;
        ranks
            << QString("rank() Over (Order By %1), rank() Over (Partition By Code_categorie Order By %1)").arg(column);
    }
    sqlite3_exec(database,
        ("Create Temp Table Times (Code_categorie, " + names.join(", ") + ")").toUtf8(),
        nullptr,
        nullptr,
        nullptr);
    for (int row = 0; row < results.GetNbRows(); ++row) {
        QStringList values{"'" + results.GetCell(row, "Code_categorie") + "'"};
        for (const char* column : columns) values << QString::number(results.GetCellInt(row, column));
        sqlite3_exec(
            database, ("Insert Into Times Values (" + values.join(", ") + ")").toUtf8(), nullptr, nullptr, nullptr);
    }
    for (auto _ : state) benchmark::DoNotOptimize(ReadAll(database, "Select " + ranks.join(", ") + " From Times"));
}

void RunTime(benchmark::State& state)
{
    Random random(2);
    for (auto _ : state) SetRunTime(TheRace().results, random.Next() % nbBoats + 1, 2, 80000 + random.Next() * 2);
}

}

BENCHMARK(Load)->Unit(benchmark::kMillisecond);
BENCHMARK(LoadBaseline)->Unit(benchmark::kMillisecond);
BENCHMARK(Rankings)->Unit(benchmark::kMillisecond);
BENCHMARK(RankingsBaseline)->Unit(benchmark::kMillisecond);
BENCHMARK(RunTime)->Unit(benchmark::kMillisecond);

int main(int argc, char** argv)
{
    QCoreApplication app(argc, argv);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
