// Sorting, selecting, grouping and ranking 100,000 boats, beside the same work on plain structures.
#include "core/Random.h"
#include "data/tables/SqlTable.h"
#include <algorithm>
#include <benchmark/benchmark.h>

namespace {

constexpr int count = 100000;

struct Boat {
    int bib;
    QString name, category;
    int time;
};

const std::vector<Boat>& Boats()
{
    static const std::vector<Boat> boats = [] {
        const QString categories[] = {"K1HS", "K1DS", "C1HS", "C1DS", "C2MS", "K1HJ", "K1DJ", "K1HC"};
        std::vector<Boat> made;
        Random random(1);
        for (int i = 0; i < count; ++i) {
            const int time = random.Next() % 20 ? 60000 + random.Next() * 4 : -500;
            made.push_back({i + 1, "Coureur " + QString::number(random.Next()), categories[random.Next() % 8], time});
        }
        return made;
    }();
    return boats;
}

const CSqlTable& Table()
{
    static const CSqlTable table = [] {
        CSqlTable made("Resultat");
        made.AddColumn({CSqlLong(), "Dossard"});
        made.AddColumn({CSqlChar(30), "Nom"});
        made.AddColumn({CSqlChar(10), "Categorie"});
        made.AddColumn({CSqlChrono(), "Tps", "[P10]%xs,%2f"});
        made.AddColumn({CSqlClt(), "Clt"});
        CSqlRecord& record = made.GetRecord();
        for (const Boat& boat : Boats()) {
            record.SetLong("Dossard", boat.bib);
            record.SetString("Nom", boat.name);
            record.SetString("Categorie", boat.category);
            record.SetLong("Tps", boat.time);
            made.AddRow();
        }
        return made;
    }();
    return table;
}

auto Key(const Boat& boat) { return std::tie(boat.category, boat.time, boat.bib); }

void SortTable(benchmark::State& state)
{
    for (auto _ : state) {
        state.PauseTiming();
        CSqlTable table = Table();
        state.ResumeTiming();
        table.OrderBy("Categorie, Tps, Dossard");
    }
}

void SortBaseline(benchmark::State& state)
{
    for (auto _ : state) {
        state.PauseTiming();
        std::vector<Boat> boats = Boats();
        state.ResumeTiming();
        std::sort(boats.begin(), boats.end(), [](const Boat& a, const Boat& b) { return Key(a) < Key(b); });
    }
}

void SelectTable(benchmark::State& state)
{
    for (auto _ : state) benchmark::DoNotOptimize(Table().Select("Tps > 0 And Categorie In (K1HS, C1DS, K1DJ, C2MS)"));
}

void SelectBaseline(benchmark::State& state)
{
    const QStringList wanted{"K1HS", "C1DS", "K1DJ", "C2MS"};
    for (auto _ : state) {
        std::vector<Boat> selected;
        for (const Boat& boat : Boats())
            if (boat.time > 0 && wanted.contains(boat.category)) selected.push_back(boat);
        benchmark::DoNotOptimize(selected);
    }
}

void GroupTable(benchmark::State& state)
{
    using enum CSqlTable::Aggregated;
    CSqlTable table = Table();
    table.OrderBy("Categorie, Nom");
    for (auto _ : state) benchmark::DoNotOptimize(table.Aggregate({2, 1}, {{Count}, {Min, 3}, {Sum, 0}}));
}

void GroupBaseline(benchmark::State& state)
{
    std::vector<Boat> boats = Boats();
    const auto key = [](const Boat& boat) { return std::tie(boat.category, boat.name); };
    std::sort(boats.begin(), boats.end(), [&](const Boat& a, const Boat& b) { return key(a) < key(b); });
    for (auto _ : state) {
        std::vector<std::pair<Boat, int>> groups;
        for (const Boat& boat : boats) {
            if (groups.empty() || key(groups.back().first) != key(boat)) groups.emplace_back(boat, 0);
            ++groups.back().second;
            groups.back().first.time = std::min(groups.back().first.time, boat.time);
        }
        benchmark::DoNotOptimize(groups);
    }
}

void RankTable(benchmark::State& state)
{
    CSqlTable table = Table();
    for (auto _ : state) table.SetRanking(4, "Tps", true, "Tps > 0");
}

}

BENCHMARK(SortTable)->Unit(benchmark::kMillisecond);
BENCHMARK(SortBaseline)->Unit(benchmark::kMillisecond);
BENCHMARK(SelectTable)->Unit(benchmark::kMillisecond);
BENCHMARK(SelectBaseline)->Unit(benchmark::kMillisecond);
BENCHMARK(GroupTable)->Unit(benchmark::kMillisecond);
BENCHMARK(GroupBaseline)->Unit(benchmark::kMillisecond);
BENCHMARK(RankTable)->Unit(benchmark::kMillisecond);
BENCHMARK_MAIN();
