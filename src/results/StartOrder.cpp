#include "results/StartOrder.h"
#include "core/Number.h"
#include "core/Profile.h"
#include "results/RunTimes.h"
#include <algorithm>
#include <ranges>

namespace {

// ---- Settings of a run

struct RunSettings {
    int first = 0, interval = 0; // one start every `interval`; without both there is no start time
    int listKind = 0;
    bool keepsGaps = false; // missing bibs leave their start time free
};

// Freestyle levels go by their code, runs by their place.
std::optional<RunSettings> GetSettings(const CSqlTableChrono& results, int run)
{
    const CSqlTable& runs = *results.base->GetTable("Epreuve_Manche");
    const int row = results.IsFreestyle() ? runs.FindRow(runs.GetColumnIndex("Code_manche"), CSqlLong(run)) : run - 1;
    if (row < 0 || row >= runs.GetNbRows()) return {};
    return RunSettings{runs.GetCellInt(row, "Heure_depart"),
        runs.GetCellInt(row, "Duree_inter_depart"),
        runs.GetCellInt(row, "type_liste_depart"),
        runs.GetCell(row, "Combler_dossard") == "N"};
}

// Runs that each boat makes in its heat before the next one starts, by category.
QHash<QString, int> GetRunsInHeat(const CSqlTableChrono& results, int level)
{
    if (!results.IsFreestyle()) return {};
    return GetSettingsByCode(*results.base->GetTable("Epreuve_Freestyle_Categorie"),
        "Code_manche = " + QString::number(level),
        "Code_categorie",
        "Nb_runs");
}

/// The categories that have start times of their own in a run.
struct Category {
    QString code;
    int first, interval;
};

std::vector<Category> GetCategories(const CSqlTableChrono& results, int run)
{
    const CSqlTable& all = *results.base->GetTable("Epreuve_Manche_Categorie");
    const auto rows = all.Select("Code_manche = " + QString::number(run));
    const int code = all.GetColumnIndex("Code_critere"), first = all.GetColumnIndex("Heure_depart"),
              interval = all.GetColumnIndex("Duree_inter_depart");
    std::vector<Category> categories;
    for (int row = 0; row < rows->GetNbRows(); ++row)
        categories.push_back({rows->GetCell(row, code), rows->GetCellInt(row, first), rows->GetCellInt(row, interval)});
    return categories;
}

// One without a start time, which reads 0, comes first: so do its boats in the first run.
std::vector<Category> GetCategoriesByStart(const CSqlTableChrono& results, int run)
{
    std::vector<Category> categories = GetCategories(results, run);
    std::ranges::stable_sort(categories, {}, &Category::first);
    return categories;
}

QHash<QString, std::vector<int>> GetRowsByCategory(const CSqlTableChrono& results)
{
    QHash<QString, std::vector<int>> rows;
    const int code = results.GetColumnIndex("Code_categorie");
    for (int row = 0; row < results.GetNbRows(); ++row) rows[results.GetCell(row, code)].push_back(row);
    return rows;
}

/// Gives start times to rows in the order in which it meets them: by the settings of their category when the run has
/// any, else by those of the run.
class Starter {
public:
    Starter(CSqlTableChrono& results, int run, const RunSettings& settings)
        : results(results),
          start(results.GetRunColumn("Heure_depart", run)),
          code(results.GetColumnIndex("Code_categorie")),
          ofRun{settings.first, settings.interval}
    {
        const QHash<QString, int> runsInHeat = GetRunsInHeat(results, run);
        ofRun.interval *= runsInHeat.value(results.GetCell(0, code), 1);
        for (const auto& [category, first, interval] : GetCategories(results, run))
            ofCategory.insert(category, {first, interval * runsInHeat.value(category, 1)});
    }

    void Start(int row)
    {
        if (ofCategory.isEmpty()) {
            if (ofRun.next && ofRun.interval) Start(row, ofRun);
        } else if (const auto times = ofCategory.find(results.GetCell(row, code)); times != ofCategory.end()) {
            Start(row, *times);
        }
    }

private:
    struct Times {
        qint64 next, interval;
    };
    void Start(int row, Times& times)
    {
        results.SetCellInt(row, start, Saturated(times.next));
        times.next += times.interval;
    }

    CSqlTableChrono& results;
    int start, code;
    Times ofRun;
    QHash<QString, Times> ofCategory;
};

// ---- The kinds of start list

// Category by category, each in the order chosen for the printed lists.
void StartByEditionOrder(CSqlTableChrono& results, int run)
{
    results.OrderBy("OrdreEdition Desc,Dossard");
    const auto rows = GetRowsByCategory(results);
    const int rank = results.GetRunColumn("Rang", run), start = results.GetRunColumn("Heure_depart", run);
    int counter = 0;
    for (const auto& [category, first, interval] : GetCategoriesByStart(results, run)) {
        qint64 time = first;
        for (int row : rows.value(category)) {
            results.SetCellInt(row, rank, ++counter);
            results.SetCellInt(row, start, Saturated(time));
            time += interval;
        }
    }
}

void StartOrderRun1(CSqlTableChrono& results)
{
    const auto settings = GetSettings(results, 1);
    if (!settings) return;
    const bool hasRanks = results.IsFinal() || results.IsFreestyle(); // the heats gave them
    results.SetColumnsNull(results.GetColumnIndex("Heure_depart1"), 1);
    results.OrderBy(hasRanks ? "Rang1,Dossard" : "Dossard");
    Starter starter(results, 1, *settings);
    for (int row = 0; row < results.GetNbRows(); ++row) starter.Start(row);

    // A start at 0 would sort last, as no time does.
    const bool hasTimes = settings->first && std::ranges::all_of(GetCategories(results, 1), &Category::first);
    results.OrderBy(hasTimes ? "Heure_depart1,Dossard" : "Dossard");
    const int rank = results.GetColumnIndex("Rang1");
    for (int row = 0; !hasRanks && row < results.GetNbRows(); ++row) results.SetCellInt(row, rank, row + 1);
    AssignStartTimes(results, 1);
}

// Those without a time in the first run, then from the slowest to the fastest, category by category. There are no start
// times: those of another order, which may be stored, would not fit.
void ReverseOrderRun2(CSqlTableChrono& results)
{
    results.SetColumnsNull(results.GetColumnIndex("Heure_depart2"), 1);
    ComputeTotalTimes(results); // those of the database can be older than the last penalty
    results.OrderBy("Tps1 Desc,Dossard");
    const auto rows = GetRowsByCategory(results);
    const int time = results.GetColumnIndex("Tps1"), rank = results.GetColumnIndex("Rang2");
    int counter = 0;
    for (const Category& category : GetCategoriesByStart(results, 1))
        for (const bool timed : {false, true})
            for (int row : rows.value(category.code))
                if ((results.GetCellInt(row, time) > 0) == timed) results.SetCellInt(row, rank, ++counter);
}

void StartOrderRun2(CSqlTableChrono& results)
{
    if (results.base->GetTable("Epreuve_Manche")->GetNbRows() == 0) return;
    if (results.IsFreestyle()) return AssignStartTimes(results, 2); // the heats gave the ranks
    if (GetSettings(results, 2).value_or(RunSettings()).listKind != 0) return ReverseOrderRun2(results);
    StartOrderRun1(results);
    results.CopyColumn(results.GetColumnIndex("Rang2"), results.GetColumnIndex("Rang1"));
    AssignStartTimes(results, 2);
}

// From the worst result of the run before to the best, categories in the order of their start times.
void ReverseOrder(CSqlTableChrono& results, int run, const RunSettings& settings)
{
    ComputeTotalTimes(results);
    QHash<QString, int> positions;
    for (const Category& category : GetCategoriesByStart(results, run))
        positions.insert(category.code, int(positions.size()));
    const int position = results.AddColumn({CSqlLong(), "Order_Categorie"}),
              code = results.GetColumnIndex("Code_categorie"), rank = results.GetRunColumn("Rang", run);
    for (int row = 0; row < results.GetNbRows(); ++row)
        results.SetCellInt(row, position, positions.value(results.GetCell(row, code), -1));
    results.OrderBy(QString("Order_Categorie DESC,Tps%1,Dossard").arg(run - 1));
    results.RemoveColumns(position);

    Starter starter(results, run, settings);
    int counter = 0;
    for (int row = results.GetNbRows() - 1; row >= 0; --row) {
        results.SetCellInt(row, rank, ++counter);
        starter.Start(row);
    }
}

// As in the first run, or else by bib.
void BibOrder(CSqlTableChrono& results, int run, const RunSettings& settings)
{
    results.OrderBy("Dossard");
    const int rank = results.GetRunColumn("Rang", run), first = results.GetRunColumn("Rang", 1),
              bib = results.GetColumnIndex("Dossard");
    Starter starter(results, run, settings);
    for (int row = 0; row < results.GetNbRows(); ++row) {
        results.SetCellInt(row, rank, results.GetCellInt(row, results.IsCellNull(row, first) ? bib : first));
        starter.Start(row);
    }
}

void StartOrderLaterRun(CSqlTableChrono& results, int run)
{
    enum { ByBib, Reverse, TimesOnly };
    const RunSettings settings = GetSettings(results, run).value_or(RunSettings());
    if (settings.listKind == Reverse) return ReverseOrder(results, run, settings);
    if (settings.listKind == ByBib) BibOrder(results, run, settings);
    if (settings.listKind != TimesOnly) {
        const int rank = results.GetRunColumn("Rang", run);
        for (int row = results.GetNbRows() - 1; row >= 0; --row)
            if (results.GetCellInt(row, rank) < 1) results.RemoveRowAt(row);
    }
    AssignStartTimes(results, run);
}

// The boats of a heat start together. The first level goes by bib, a later one from the end of the results before it.
void StartOrderLevel(CSqlTableChrono& results, int level)
{
    const bool isFirst = level == 32;
    QString order = "Code_categorie DESC";
    for (int before : freestyleLevels)
        if (before > level) order += QString(",Total_freestyle%1,Clt_chrono%1").arg(before);
    results.OrderBy(isFirst ? "Dossard" : order + ",Dossard");

    const int start = results.GetRunColumn("Heure_depart", level), rank = results.GetRunColumn("Rang", level),
              heat = results.GetRunColumn("Info", level), code = results.GetColumnIndex("Code_categorie");
    results.SetColumnsNull(start, 1);
    const RunSettings settings = GetSettings(results, level).value_or(RunSettings());
    QHash<std::pair<QString, QString>, int> times; // of each heat
    for (int i = 0, count = results.GetNbRows(); settings.first && settings.interval && i < count; ++i) {
        const int row = isFirst ? i : count - 1 - i;
        const std::pair group(results.GetCell(row, code), results.GetCell(row, heat));
        if (!times.contains(group)) times.insert(group, Saturated(settings.first + times.size() * settings.interval));
        results.SetCellInt(row, start, times[group]);
        if (!isFirst) results.SetCellInt(row, rank, i + 1);
    }
    if (isFirst) results.OrderBy("Rang32,Dossard");
}

}

void AssignStartTimes(CSqlTableChrono& results, int run)
{
    constexpr int byCategory = 100;
    const QString competition = QString::number(results.base->GetIdEvenement());
    const int kind = results.base->driver.SelectInt("Select Type_depart From Evenement Where Id = " + competition);
    if (kind == byCategory && run == 1) return StartByEditionOrder(results, run);

    results.OrderBy(QString("Rang%1,Dossard").arg(run));
    const auto settings = GetSettings(results, run);
    if (!settings) return;
    const auto rows = GetRowsByCategory(results);
    const int start = results.GetRunColumn("Heure_depart", run), bib = results.GetColumnIndex("Dossard");
    // Missing bibs leave no gaps where boats start in another order, as in a final. Who has none yet comes last.
    const auto bibOf = [&](int row) {
        const int number = results.GetCellInt(row, bib);
        return number > 0 ? number : std::numeric_limits<int>::max();
    };
    for (const auto& [category, first, interval] : GetCategories(results, run)) {
        const std::vector<int> boats = rows.value(category);
        const bool keepsGaps = settings->keepsGaps && std::ranges::is_sorted(boats, {}, bibOf);
        qint64 next = 0;
        for (int row : boats) {
            const bool hasBib = results.GetCellInt(row, bib) > 0;
            const qint64 place = keepsGaps && hasBib ? bibOf(row) - bibOf(boats[0]) : next;
            results.SetCellInt(row, start, Saturated(first + place * interval));
            next = place + 1;
        }
    }
}

void ManageStartRanks(CSqlTableChrono& results, int run)
{
    if (profile().Number("BDD", "GestionRang", 1) == 0) return;
    if (run < 1) run = results.base->currentRun;
    if (run <= 1) StartOrderRun1(results);
    else if (run == 2) StartOrderRun2(results);
    else if (results.IsFreestyle()) StartOrderLevel(results, run);
    else StartOrderLaterRun(results, run);
}

void ManageAllStartRanks(CSqlTableChrono& results)
{
    CSqlTableChrono starts = results;
    const QHash<QString, int> rows = results.GetRowsByCode();
    const int code = starts.GetColumnIndex("Code_coureur");
    for (int run = 1; run <= results.nbRuns; ++run) {
        ManageStartRanks(starts, run);
        for (const char* name : {"Rang", "Heure_depart"})
            for (int row = 0, column = starts.GetRunColumn(name, run); row < starts.GetNbRows(); ++row)
                starts.GetCellData(row, column)->CopyTo(*results.GetCellData(rows[starts.GetCell(row, code)], column));
    }
}

static void KeepStartAtZero(CSqlTableChrono& results, int run)
{
    const int start = results.GetRunColumn("Heure_depart", run), code = results.GetColumnIndex("Code_categorie");
    const auto rows = std::views::iota(0, results.GetNbRows());
    if (std::ranges::all_of(rows, [&](int row) { return results.IsCellNull(row, start); })) return;
    const QHash<QString, int> firstStarts = GetSettingsByCode(*results.base->GetTable("Epreuve_Manche_Categorie"),
        "Code_manche = " + QString::number(run),
        "Code_critere",
        "Heure_depart");

    results.InsertColumnAt(
        start, {CSqlChronoOk0(), results.GetColumnName(start), results.GetColumn(start)->GetFormat()});
    for (int row : rows)
        if (!results.IsCellNull(row, start + 1) || firstStarts.value(results.GetCell(row, code), -1) == 0)
            results.SetCellInt(row, start, results.GetCellInt(row, start + 1));
    results.RemoveColumns(start + 1);
}

void KeepStartsAtZero(CSqlTableChrono& results)
{
    for (int run = 1; run <= results.nbRuns; ++run) KeepStartAtZero(results, run);
}
