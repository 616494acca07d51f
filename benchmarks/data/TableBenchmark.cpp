// Sorting, selecting, grouping and ranking 100,000 boats, beside the same work on plain structures.
#include "Bench.h"
#include "core/Random.h"
#include "data/tables/SqlTable.h"
#include <algorithm>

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

void Sort()
{
    std::optional<CSqlTable> table;
    std::vector<Boat> boats;
    const auto key = [](const Boat& boat) { return std::tie(boat.category, boat.time, boat.bib); };
    Compare("sort 100,000 rows / plain structures",
        {[&] { table->OrderBy("Categorie, Tps, Dossard"); }, [&] { table.emplace(Table()); }},
        {[&] { std::ranges::sort(boats, {}, key); }, [&] { boats = Boats(); }},
        AtMost(200));
}

void Select()
{
    const QStringList wanted{"K1HS", "C1DS", "K1DJ", "C2MS"};
    const auto plain = [&] {
        std::vector<Boat> selected;
        for (const Boat& boat : Boats())
            if (boat.time > 0 && wanted.contains(boat.category)) selected.push_back(boat);
        Require(!selected.empty(), "plain selection");
    };
    Compare(
        "select among 100,000 rows / plain structures",
        [] { Require(Table().Select("Tps > 0 And Categorie In (K1HS, C1DS, K1DJ, C2MS)") != nullptr, "selection"); },
        plain,
        AtMost(200));
}

void Group()
{
    using enum CSqlTable::Aggregated;
    CSqlTable table = Table();
    table.OrderBy("Categorie, Nom");
    std::vector<Boat> boats = Boats();
    const auto key = [](const Boat& boat) { return std::tie(boat.category, boat.name); };
    std::ranges::sort(boats, {}, key);
    const auto plain = [&] {
        std::vector<std::pair<Boat, int>> groups;
        for (const Boat& boat : boats) {
            if (groups.empty() || key(groups.back().first) != key(boat)) groups.emplace_back(boat, 0);
            ++groups.back().second;
            groups.back().first.time = std::min(groups.back().first.time, boat.time);
        }
        Require(!groups.empty(), "plain groups");
    };
    const auto aggregate = [&] { table.Aggregate({2, 1}, {{Count}, {Min, 3}, {Sum, 0}}); };
    Compare("group 100,000 rows / plain structures", aggregate, plain, AtMost(200));
}

}

void Measure()
{
    Sort();
    Select();
    Group();
    CSqlTable table = Table();
    Report({"rank 100,000 rows", Time([&] { table.SetRanking(4, "Tps", true, "Tps > 0"); })});
}
