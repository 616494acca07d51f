#include "results/Ranks.h"
#include "core/Places.h"
#include "data/values/SqlText.h"
#include "results/FinalRun.h"
#include "results/FreestyleHeats.h"
#include "results/ListOrder.h"
#include "results/RunTimes.h"
#include <algorithm>
#include <QSet>
#include <set>

// ---- The rule

namespace {

struct Standing {
    int Next(int time) { return places.Next(time == std::exchange(last, time)); }
    Places places;
    int last = 0;
};

}

Ranks RanksOf(std::span<const int> times, std::span<const int> groups)
{
    std::vector<std::pair<int, size_t>> order;
    for (size_t row = 0; row < times.size(); ++row)
        if (times[row] > 0) order.emplace_back(times[row], row);
    std::sort(order.begin(), order.end());

    Ranks ranks{std::vector(times.size(), -1), std::vector(times.size(), -1)};
    Standing overall;
    std::vector<Standing> inGroup(groups.empty() ? 0 : size_t(*std::max_element(groups.begin(), groups.end())) + 1);
    for (const auto& [time, row] : order) {
        ranks.overall[row] = overall.Next(time);
        ranks.inGroup[row] = inGroup[size_t(groups[row])].Next(time);
    }
    return ranks;
}

// Whoever came further is ahead of the others, also without a time there.
static Ranks RanksByStage(std::span<const int> times, std::span<const int> groups, const std::vector<int>& stages)
{
    Ranks ranks = RanksOf(times, groups);
    int ahead = 0;
    std::map<int, int> aheadInGroup;
    for (int stage : std::set<int, std::greater<>>(stages.begin(), stages.end())) {
        std::vector<int> own(times.begin(), times.end());
        for (size_t row = 0; row < own.size(); ++row)
            if (stages[row] != stage) own[row] = 0;
        const Ranks ofStage = RanksOf(own, groups);
        for (size_t row = 0; row < own.size(); ++row) {
            if (own[row] <= 0) continue;
            ranks.overall[row] = ahead + ofStage.overall[row];
            ranks.inGroup[row] = aheadInGroup[groups[row]] + ofStage.inGroup[row];
        }
        for (size_t row = 0; row < own.size(); ++row) {
            if (stages[row] != stage) continue;
            ++ahead;
            ++aheadInGroup[groups[row]];
        }
    }
    return ranks;
}

// ---- Columns

// A number for the category of each row.
static std::vector<int> NumberCategories(const CSqlTableChrono& results)
{
    QHash<QString, int> numbers;
    std::vector<int> categories;
    const int code = results.GetColumnIndex("Code_categorie");
    for (int row = 0; row < results.GetNbRows(); ++row) {
        const QString category = results.GetCell(row, code);
        const auto known = numbers.constFind(category);
        categories.push_back(known != numbers.cend() ? *known : *numbers.insert(category, int(numbers.size())));
    }
    return categories;
}

// By the columns of the times, and of the ranks where these stand in for them.
static std::map<int, std::vector<int>> GetStages(const CSqlTableChrono& results)
{
    std::map<int, std::vector<int>> stages;
    for (int run = 0; run <= (results.isKnockOut ? results.nbRuns : 0); ++run)
        for (const auto& [column, asJudged] : {std::pair("Tps", true), {"Clt", true}, {"Tps_chrono", false}}) {
            std::vector<int>& ofColumn = stages[results.GetRunColumn(column, run)];
            for (int row = 0; row < results.GetNbRows(); ++row)
                ofColumn.push_back(GetStage(results, row, run, asJudged));
        }
    return stages;
}

void RankTimes(CSqlTableChrono& results, const std::vector<RankColumns>& columns)
{
    const std::vector<int> categories = NumberCategories(results);
    std::vector<int> times(categories.size());
    std::map<int, std::vector<int>> stages;
    if (results.HasStages()) stages = GetStages(results);
    for (const auto& [time, rank, categoryRank] : columns) {
        for (size_t row = 0; row < times.size(); ++row) times[row] = results.GetCellInt(int(row), time);
        const auto staged = stages.find(time);
        const Ranks ranks =
            staged != stages.end() ? RanksByStage(times, categories, staged->second) : RanksOf(times, categories);
        for (size_t row = 0; row < times.size(); ++row) {
            results.SetCellInt(int(row), rank, ranks.overall[row]);
            results.SetCellInt(int(row), categoryRank, ranks.inGroup[row]);
        }
    }
}

void RankAllTimes(CSqlTableChrono& results)
{
    SetTotalsOfStages(results);
    RankTimes(results, GetRankColumns(results));
    results.nbRankedRows = results.GetNbRows();
}

// The others close up where the boat was and make room where it is now.
void MoveInRanks(CSqlTableChrono& results, int row, const std::vector<TimeChange>& changes)
{
    if (results.ranksWait) return;
    // The ranks count boats that have left; or the time of one boat decides how far another came.
    if (results.GetNbRows() != results.nbRankedRows || results.HasStages()) return RankAllTimes(results);
    struct Place {
        int now, rank = 1, categoryRank = 1;
    };
    std::vector<Place> places;
    for (const TimeChange& change : changes) places.push_back({results.GetCellInt(row, change.columns.time)});

    const int code = results.GetColumnIndex("Code_categorie");
    const CSqlData& category = *results.GetCellData(row, code);
    for (int other = 0; other < results.GetNbRows(); ++other) {
        if (other == row) continue;
        const bool sameCategory = results.GetCellData(other, code)->Compare(category) == 0;
        for (size_t i = 0; i < changes.size(); ++i) {
            const auto& [columns, before] = changes[i];
            const int time = results.GetCellInt(other, columns.time), now = places[i].now;
            if (time <= 0) continue;
            places[i].rank += time < now;
            places[i].categoryRank += time < now && sameCategory;
            const int shift = (now > 0 && now < time) - (before > 0 && before < time);
            if (shift == 0) continue;
            results.SetCellInt(other, columns.rank, results.GetCellInt(other, columns.rank) + shift);
            if (sameCategory)
                results.SetCellInt(
                    other, columns.categoryRank, results.GetCellInt(other, columns.categoryRank) + shift);
        }
    }
    for (size_t i = 0; i < changes.size(); ++i) {
        const auto& [now, rank, categoryRank] = places[i];
        results.SetCellInt(row, changes[i].columns.rank, now > 0 ? rank : -1);
        results.SetCellInt(row, changes[i].columns.categoryRank, now > 0 ? categoryRank : -1);
    }
}

static RankColumns RawColumns(const CSqlTableChrono& results, int run)
{
    return {results.GetRunColumn("Tps_chrono", run),
        results.GetRunColumn("Clt_chrono", run),
        results.GetRunColumn("Cltc_chrono", run)};
}

static RankColumns TimeColumns(const CSqlTableChrono& results, int run)
{
    return {results.GetRunColumn("Tps", run), results.GetRunColumn("Clt", run), results.GetRunColumn("Cltc", run)};
}

static RankColumns BestColumns(const CSqlTableChrono& results)
{
    return {results.GetColumnIndex("@BEST_TIME"),
        results.GetColumnIndex("@BEST_TIME_CLT"),
        results.GetColumnIndex("@BEST_TIME_CLTC")};
}

std::vector<RankColumns> GetRankColumns(const CSqlTableChrono& results)
{
    std::vector<RankColumns> columns;
    for (int run = 0; run <= results.nbRuns; ++run) {
        columns.push_back(RawColumns(results, run));
        columns.push_back(TimeColumns(results, run));
    }
    if (const RankColumns best = BestColumns(results); best.time >= 0) columns.push_back(best);
    return columns;
}

// ---- On the results of a race

void ComputeRankings(CSqlTableChrono& results)
{
    if (results.IsFreestyle()) return RankFreestyleLevels(results);
    ComputeTotalTimes(results);
    RankAllTimes(results);
    BuildBoatTypeList(results);
    BuildCategoryList(results);
}

void ComputeRawRank(CSqlTableChrono& results, int run)
{
    const auto [time, rank, categoryRank] = RawColumns(results, run);
    RankTimes(results, {{time, rank, -1}});
}

void ComputeRank(CSqlTableChrono& results, int run)
{
    const auto [time, rank, categoryRank] = TimeColumns(results, run);
    RankTimes(results, {{time, rank, -1}});
}

void ComputeCategoryRanks(CSqlTableChrono& results, int run)
{
    const auto [time, rank, categoryRank] = TimeColumns(results, run);
    RankTimes(results, {{time, -1, categoryRank}});
}

void AddBestRunColumns(CSqlTableChrono& results)
{
    if (results.GetColumnIndex("@BEST_TIME") >= 0) return;
    const auto add = [&](const CSqlData& value, const char* name, const char* like) {
        results.AddColumn({value, name, results.GetColumn(like)->GetFormat()});
    };
    add(CSqlChrono(), "@BEST_TIME", "Tps");
    add(CSqlClt(), "@BEST_TIME_CLT", "Clt");
    add(CSqlClt(), "@BEST_TIME_CLTC", "Cltc");
}

void ComputeBestRun(CSqlTableChrono& results)
{
    AddBestRunColumns(results);
    ComputeBestTimes(results);
    RankTimes(results, {BestColumns(results)});
}

void SortByTime(CSqlTableChrono& results, int run)
{
    const QString order = run < 1 ? "Tps, Dossard DESC" : QString("Tps%1, Rang%1 DESC").arg(run);
    if (results.isKnockOut || (run < 1 && results.hasFinal)) OrderAsRead(results, order);
    else results.OrderBy(order);
}

static QString ConditionOf(const CSqlTableChrono::Selection& selection)
{
    if (!selection.condition.isEmpty() || selection.category.isEmpty()) return selection.condition;
    const QString ofCategory = "Code_categorie = " + SqlText(selection.category);
    return selection.sex.isEmpty() ? ofCategory : ofCategory + " And Sexe = " + SqlText(selection.sex);
}

void ApplyFilterAndRank(CSqlTableChrono& results)
{
    const QString condition = ConditionOf(results.selection);
    if (condition.isEmpty()) return;

    if (const auto selected = results.Select(condition)) {
        results.RemoveAllRows();
        results.InsertRowsFrom(0, *selected);
    }
    for (int run = 0; run <= results.nbRuns; ++run) ComputeRank(results, run);
}

void CloseUpRanks(CSqlTableChrono& results)
{
    for (int run = 0; run <= results.nbRuns; ++run) {
        const int rank = results.GetRunColumn("Clt", run);
        RankTimes(results, {{rank, rank, -1}}); // in their order so far, which may not be that of the total
    }
}

// ---- Lists of the race

static void BuildList(const CSqlTableChrono& results, const QString& list, const QString& column)
{
    auto table = std::make_unique<CSqlTable>(list);
    table->AddColumn({CSqlChar(30), column});
    QSet<QString> known;
    for (int row = 0, from = results.GetColumnIndex(column); row < results.GetNbRows(); ++row) {
        const QString text = results.GetCell(row, from);
        if (known.contains(text)) continue;
        known.insert(text);
        table->GetRecord().SetString(column, text);
        table->AddRow();
    }
    results.base->AddTable(std::move(table));
}

void BuildBoatTypeList(const CSqlTableChrono& results) { BuildList(results, "EmbarcationEvenement", "Embarcation"); }

void BuildCategoryList(CSqlTableChrono& results)
{
    results.SetColumnTitle("Code_categorie", "Catégorie");
    BuildList(results, "CritereEvenement", "Code_categorie");
}
