#include "editions/slalom/SlalomMacros.h"
#include "core/Number.h"
#include "editions/reports/CommonColumns.h"
#include "results/FinalRun.h"
#include "results/KnockOut.h"
#include "results/ListOrder.h"
#include "results/Points.h"
#include "results/Qualification.h"
#include "results/Ranks.h"
#include "results/RunTimes.h"
#include <map>
#include <ranges>

namespace {

// ---- Gaps and percentages

// Then the total of who was eliminated is that of another run, and nobody is compared with it.
bool HasFinalBegun(const CSqlTableChrono& results, const CSqlTable::Group& block)
{
    const int last = results.GetRunColumn("Tps_chrono", results.nbRuns);
    return results.hasFinal && std::ranges::any_of(std::views::iota(block.first, block.last + 1),
                                   [&](int row) { return results.GetCellInt(row, last) != ChronoNone; });
}

int GetContest(const CSqlTableChrono& results, int row, int run)
{
    return run < 1 ? GetLastContest(results, row) : GetStage(results, row, run);
}

// Of a knock-out. The race for the third place may be faster.
int GetContestOfWinner(const CSqlTableChrono& results, const CSqlTable::Group& block, int run)
{
    int last = 0;
    for (int row = block.first; results.isKnockOut && row <= block.last; ++row)
        last = std::max(last, GetContest(results, row, run));
    return last;
}

// Each time beside the best of its block. Without a group column the table is one block.
void CompareWithBest(CSqlTableChrono& results, int time, int groupColumn, int target, auto store)
{
    using Blocks = std::vector<CSqlTable::Group>;
    int run = 0; // of the total
    while (run < results.nbRuns && results.GetRunColumn("Tps", run) != time) ++run;
    results.SetColumnsNull(target, 1);
    for (const CSqlTable::Group& block :
        groupColumn < 0 ? Blocks{{0, results.GetNbRows() - 1}} : results.GroupBy({groupColumn})) {
        const bool isOfFinal = run < 1 && HasFinalBegun(results, block);
        const int contest = GetContestOfWinner(results, block, run);
        std::map<int, int> times; // by row
        for (int row = block.first; row <= block.last; ++row)
            if (const int value = results.GetCellInt(row, time);
                value > 0 && !(isOfFinal && IsEliminated(results, row)) &&
                (contest == 0 || GetContest(results, row, run) == contest))
                times[row] = value;
        const int best = times.empty() ? 0 : std::ranges::min(std::views::values(times));
        for (const auto& [row, value] : times) store(row, value, best);
    }
}

void ComputeGaps(CSqlTableChrono& results, const QString& name, int time, int groupColumn)
{
    const QString format = results.GetTimeColumnFormat().replace("%-1m", "%0m"); // a bare "25" could be anything
    const int gap = EnsureColumn(results, {CSqlChronoOk0(), name, format + "%vide0"});
    CompareWithBest(
        results, time, groupColumn, gap, [&](int row, int own, int best) { results.SetCellInt(row, gap, own - best); });
}

void ComputePercentages(CSqlTableChrono& results, const QString& name, int time, int groupColumn)
{
    const int share = EnsureColumn(results, {CSqlDouble(), name, "%.1lf%%"});
    CompareWithBest(results, time, groupColumn, share, [&](int row, int own, int best) {
        results.SetCellDouble(row, share, own * 100.0 / best);
    });
}

constexpr struct {
    const char *macro, *name, *time;
    void (*compute)(CSqlTableChrono&, const QString&, int, int);
} comparisons[] = {{"@ECART", "Ecart%1", "Tps%1", ComputeGaps},
    {"@ECART1", "Ecart1", "Tps1", ComputeGaps},
    {"@ECART_TOTAL", "Ecart", "Tps", ComputeGaps},
    {"@ECART_RUPTURE", "EcartRupture%1", "Tps%1", ComputeGaps},
    {"@ECART_RUPTURE1", "EcartRupture1", "Tps1", ComputeGaps},
    {"@ECART_RUPTURE_TOTAL", "EcartRupture", "Tps", ComputeGaps},
    {"@POURCENTAGE", "Pourcentage%1", "Tps%1", ComputePercentages},
    {"@POURCENTAGE1", "Pourcentage1", "Tps1", ComputePercentages},
    {"@POURCENTAGE_TOTAL", "Pourcentage", "Tps", ComputePercentages},
    {"@POURCENTAGE_RUPTURE", "PourcentageRupture%1", "Tps%1", ComputePercentages},
    {"@POURCENTAGE_RUPTURE1", "PourcentageRupture1", "Tps1", ComputePercentages},
    {"@POURCENTAGE_RUPTURE_TOTAL", "PourcentageRupture", "Tps", ComputePercentages}};

// ---- What the results compute

constexpr MacroName renamed[] = {{"@CLT_MANCHE", "Clt%1"},
    {"@CLTC_MANCHE", "Cltc%1"},
    {"@STRING_TPS_MANCHE", "@STRING_TPS%1"},
    {"@BEST_2TIME", "Best2Time"}};

void AddBestTwoRuns(CSqlTableChrono& results)
{
    if (results.GetColumn("Best2Time")) return;
    results.AddColumn({CSqlChrono(), "Best2Time", results.GetColumn("Tps")->GetFormat()});
    ComputeBest2Time(results);
}

void Compute(const QString& name, CSqlTableChrono& results)
{
    const int run = name.startsWith("@STRING_TPS") ? LeadingInt(name.mid(11)) : 0;
    if (run >= 1 && run <= std::min(results.nbRuns, 4)) BuildRunTimeText(results, run);
    else if (name == "@CLTC_QUALIFFINALE") EnsureColumn(results, {CSqlLong(), name});
    else if (name == "@POINT_COURSE") ComputeRacePoints(results);
    else if (name == "@BEST_TIME") ComputeBestRun(results);
    else if (name == "Best2Time") AddBestTwoRuns(results);
    else if (name.startsWith("@QUALIF") || name.startsWith("@STRING_QUALIF")) ComputeQualification(results);
}

void FillNumberAndClub(CSqlTableChrono& results)
{
    const int both = EnsureColumn(results, {CSqlString(), "@NUMERO_ET_CLUB", {}, "Club"}),
              number = results.GetColumnIndex("Numero_club"), club = results.GetColumnIndex("Club");
    for (int row = 0; row < results.GetNbRows(); ++row)
        results.SetCellString(row, both, results.GetCell(row, number) + " " + results.GetCell(row, club));
}

}

void ExpandSlalomColumns(std::vector<CEditionCourse>& entries, CSqlTableChrono& results, int run, int groupColumn)
{
    FillNumberAndClub(results);
    // A raw time and its penalty visibly add up to the time of the run.
    for (int each = 1; each <= results.nbRuns; ++each)
        results.SetColumnFormat(OfRun("Tps_chrono%1", each), results.GetColumn("Tps")->GetFormat());
    // The comparisons come first: they need the order that the rows have now, which other computations change.
    for (CEditionCourse& entry : entries)
        for (const auto& rule : comparisons) {
            if (entry.code != rule.macro) continue;
            entry.code = OfRun(rule.name, run);
            const int time = results.GetColumnIndex(OfRun(rule.time, run));
            rule.compute(results, entry.code, time, entry.code.contains("Rupture") ? groupColumn : -1);
        }
    for (CEditionCourse& entry : entries) {
        if (ExpandCommonMacro(entry, results, run)) continue;
        for (const auto& [macro, name] : renamed)
            if (entry.code == macro) entry.code = OfRun(name, run);
        Compute(entry.code, results);
    }
}

void CompareAnew(CSqlTableChrono& results)
{
    for (int run = 0; run <= results.nbRuns; ++run)
        for (const auto& [name, compute] : {std::pair("Ecart", &ComputeGaps), {"Pourcentage", &ComputePercentages}})
            if (const int column = results.GetRunColumn(name, run); column >= 0)
                compute(results, results.GetColumnName(column), results.GetRunColumn("Tps", run), -1);
}

// The sum of the two best runs stands in for the total while the boats are sorted and ranked.
static void OrderByBestTwo(QString order, CSqlTableChrono& results)
{
    AddBestTwoRuns(results);
    results.CopyColumn(results.GetColumnIndex("Tps"), results.GetColumnIndex("Best2Time"));
    ComputeRank(results, -1);
    ComputeCategoryRanks(results, -1);
    results.OrderBy(order.replace("Best2Time", "Tps"));
    ComputeTotalTimes(results);
}

void ApplySlalomOrder(QString& order, CSqlTableChrono& results, int run)
{
    static constexpr MacroName macros[] = {{"@RANG_MANCHE_DESC", "Rang%1 DESC"},
        {"@RANG_MANCHE", "Rang%1"},
        {"@CLT_MANCHE", "Clt%1"},
        {"@CLTC_MANCHE", "Cltc%1"},
        {"@CLTCAT_MANCHE", "Cltc%1"}, // a text, in which 10 comes before 2
        {"@CLTCATSMALL_MANCHE", "Cltc%1"},
        {"@CLTCAT_TOTAL", "Cltc"},
        {"@CLTCATSMALL_TOTAL", "Cltc"},
        {"@HEURE_DEPART_MANCHE", "Heure_depart%1"},
        {"@DEPART_CATEGORIE_MANCHE", "@DEPART_CATEGORIE%1"},
        {"@TPS_MANCHE", "Tps%1"},
        {"@STRING_TPS_MANCHE", "Tps%1"},
        {"@STRING_TPS", "Tps"}, // before the number of its run
        {"@TPS_CHRONO_MANCHE", "Tps_chrono%1"},
        {"@PENALITE_MANCHE", "PenaM%1"},
        {"@VALEURCLT", "Point"},
        {"@BEST_2TIME", "Best2Time"}};
    order = ReplaceMacros(order, macros, run);
    if (order.contains("Best2Time")) return OrderByBestTwo(order, results);
    if (order.contains("@QUALIF")) ComputeQualification(results);
    OrderAsRead(results, order);
}
