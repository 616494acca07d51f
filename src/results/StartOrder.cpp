#include "results/StartOrder.h"
#include "core/Number.h"
#include "core/Profile.h"
#include "results/FinalRun.h"
#include "results/Progress.h"
#include "results/RunTimes.h"
#include <algorithm>
#include <ranges>

namespace {

// ---- Settings of a run

enum ListKind { AsFirstRun, Reversed, ByRank }; // any other: by rank, without those who have none

struct RunSettings {
    int first = 0, interval = 0; // one start every `interval`; without both there is no start time
    int listKind = AsFirstRun;
    bool keepsGaps = false; // missing bibs leave their start time free
};

// Freestyle levels go by their code, runs by their place.
RunSettings GetSettings(const CSqlTableChrono& results, int run)
{
    const CSqlTable& runs = *results.base->GetTable("Epreuve_Manche");
    const int row = results.IsFreestyle() ? runs.FindRow(runs.GetColumnIndex("Code_manche"), CSqlLong(run)) : run - 1;
    if (row < 0 || row >= runs.GetNbRows()) return {};
    const int listKind = runs.GetCellInt(row, "type_liste_depart");
    return {runs.GetCellInt(row, "Heure_depart"),
        runs.GetCellInt(row, "Duree_inter_depart"),
        run == 2 && listKind != AsFirstRun ? Reversed : listKind, // the second run knows these two alone
        runs.GetCell(row, "Combler_dossard") == "N"};
}

constexpr int last = std::numeric_limits<int>::max();
constexpr int firstLight = 4 * 3600000; // earlier hours are counted from the first start

bool GoesByTheClock(const CBase& base, int run)
{
    const CSqlTable &runs = *base.GetTable("Epreuve_Manche"), &categories = *base.GetTable("Epreuve_Manche_Categorie");
    const int own = runs.FindRow(runs.GetColumnIndex("Code_manche"), CSqlLong(run));
    int earliest = StartsAsOne(base, run) ? runs.GetCellInt(own, "Heure_depart") : last;
    for (int row = 0; row < categories.GetNbRows(); ++row)
        if (const int hour = categories.GetCellInt(row, "Heure_depart");
            hour > 0 && categories.GetCellInt(row, "Code_manche") == run)
            earliest = std::min(earliest, hour);
    return earliest >= firstLight && earliest < last;
}

/// The categories that have start times of their own in a run, the earliest first.
struct Category {
    QString code;
    int first, interval; // `last`: it has no hour, and others have theirs by the clock, here or in the first run
};

std::vector<Category> GetCategories(const CSqlTableChrono& results, int run)
{
    if (StartsAsOne(*results.base, run)) return {};
    const CSqlTable& all = *results.base->GetTable("Epreuve_Manche_Categorie");
    const auto rows = all.Select("Code_manche = " + QString::number(run));
    const int code = all.GetColumnIndex("Code_critere"), first = all.GetColumnIndex("Heure_depart"),
              interval = all.GetColumnIndex("Duree_inter_depart");
    const int earliest = GoesByTheClock(*results.base, 1) || GoesByTheClock(*results.base, run) ? firstLight : 0;
    std::vector<Category> categories;
    for (int row = 0; row < rows->GetNbRows(); ++row) {
        const int hour = rows->GetCellInt(row, first);
        categories.push_back(
            {rows->GetCell(row, code), hour < earliest ? last : hour, rows->GetCellInt(row, interval)});
    }
    std::ranges::sort(categories, {}, [](const Category& category) { return std::tie(category.first, category.code); });
    return categories;
}

// ---- Who starts before whom: these put the rows in an order that counts within a category

// By a number for each row; equal ones stay as they are.
void SortByNumbers(CSqlTable& results, const std::vector<int>& numbers)
{
    results.SortWith([&](int a, int b) {
        const int x = numbers[size_t(a)], y = numbers[size_t(b)];
        return x == y ? b - a : x < y ? 1 : -1;
    });
}

// The last of the round before comes first. Who was called up since was behind all who qualified.
void ReverseRoundBefore(CSqlTableChrono& results)
{
    const auto before = results.base->driver.SelectTable(
        QString("Select Code_coureur, Clt From Resultat_Qualif Where Code_evenement = %1 And Code_qualif = 1")
            .arg(results.base->GetIdEvenement()));
    QHash<QString, int> places;
    for (int row = 0; before && row < before->GetNbRows(); ++row)
        places[before->GetCell(row, 0)] = before->GetCellInt(row, 1);

    results.OrderBy("Dossard,Code_coureur");
    const int order = results.GetColumnIndex("OrdreEdition"), code = results.GetColumnIndex("Code_coureur");
    std::vector<int> numbers;
    for (int row = 0; row < results.GetNbRows(); ++row) {
        const int own = results.GetCellInt(row, order),
                  place = own > 0 ? own : places.value(results.GetCell(row, code));
        numbers.push_back(place > 0 ? -place : -last);
    }
    SortByNumbers(results, numbers);
}

// Category by category: first the boats without a time in the run before, then from the slowest to the fastest.
void ReverseRunBefore(CSqlTableChrono& results, int run)
{
    ComputeTotalTimes(results); // those of the database can be older than the last penalty
    const QString time = QString("Tps%1").arg(run - 1);
    results.OrderBy(time + " Desc,Dossard,Code_coureur");

    QHash<QString, int> positions;
    for (const Category& category : GetCategories(results, 1)) positions.insert(category.code, int(positions.size()));
    const int column = results.GetColumnIndex(time), code = results.GetColumnIndex("Code_categorie");
    std::vector<int> numbers;
    for (int row = 0; row < results.GetNbRows(); ++row)
        numbers.push_back(2 * positions.value(results.GetCell(row, code), int(positions.size())) +
                          (results.GetCellInt(row, column) > 0));
    SortByNumbers(results, numbers);
}

void StartInOrder(CSqlTableChrono& results, int run);

// Answers whether it is that of the bibs, as far as nobody gave the boats other ranks.
bool PutInOrder(CSqlTableChrono& results, int run, int listKind)
{
    if (run > 1 && listKind == Reversed) {
        ReverseRunBefore(results, run);
        return false;
    }
    const bool reversesRound = (run == 1 || listKind == AsFirstRun) && HasReversedStart(*results.base);
    if (run > 1 && listKind == AsFirstRun) StartInOrder(results, 1);
    else if (reversesRound) ReverseRoundBefore(results);
    else results.OrderBy((HasGivenRanks(results, run) ? QString("Rang%1,").arg(run) : "") + "Dossard,Code_coureur");
    return !reversesRound;
}

// ---- Start times

// Runs that each boat of a freestyle final makes before the next one starts: one where the settings name none.
int GetRunsInHeat(const CSqlTableChrono& results, const QString& category)
{
    if (!results.IsFreestyle()) return 1;
    const auto runs = GetSettingsByCode(
        *results.base->GetTable("Epreuve_Freestyle_Categorie"), "Code_manche = 1", "Code_categorie", "Nb_runs");
    return std::max(runs.value(category, 1), 1);
}

// In the order of the rows: by the settings of their category when the run has any, else by those of the run.
void SetStartTimes(CSqlTableChrono& results, int run, const RunSettings& settings, bool keepsGaps)
{
    const int start = results.GetRunColumn("Heure_depart", run), bib = results.GetColumnIndex("Dossard"),
              code = results.GetColumnIndex("Code_categorie");
    const auto bibOf = [&](int row) { // who has none yet comes last
        const int number = results.GetCellInt(row, bib);
        return number > 0 ? number : last;
    };
    const auto set = [&](const std::vector<int>& rows, const Category& times, bool withGaps) {
        const qint64 interval = qint64(times.interval) * GetRunsInHeat(results, times.code);
        qint64 next = 0;
        for (int row : rows) {
            const qint64 place = withGaps && bibOf(row) < last ? bibOf(row) - bibOf(rows[0]) : next;
            if (times.first < last) results.SetCellInt(row, start, Saturated(times.first + place * interval));
            else results.SetCellNull(row, start);
            next = place + 1;
        }
    };

    QHash<QString, std::vector<int>> rows;
    std::vector<int> all;
    for (int row = 0; row < results.GetNbRows(); ++row) {
        rows[results.GetCell(row, code)].push_back(row);
        all.push_back(row);
    }
    const std::vector<Category> categories = GetCategories(results, run);
    for (const Category& category : categories) {
        const std::vector<int> boats = rows.value(category.code);
        set(boats, category, keepsGaps && std::ranges::is_sorted(boats, {}, bibOf));
    }
    if (categories.empty() && settings.first && settings.interval)
        set(all, {results.GetCell(0, code), settings.first, settings.interval}, false);
}

// When the category of each boat begins.
std::vector<int> GetCategoryStarts(const CSqlTableChrono& results, int run)
{
    QHash<QString, int> first;
    for (const Category& category : GetCategories(results, run)) first.insert(category.code, category.first);
    std::vector<int> starts;
    for (int row = 0, code = results.GetColumnIndex("Code_categorie"); row < results.GetNbRows(); ++row)
        starts.push_back(first.value(results.GetCell(row, code), last));
    return starts;
}

// When each boat starts. 0 is a time in a category that starts at it, and elsewhere none: those boats come last.
std::vector<int> GetStarts(const CSqlTableChrono& results, int run)
{
    std::vector<int> starts = GetCategoryStarts(results, run);
    for (int row = 0, start = results.GetRunColumn("Heure_depart", run); row < results.GetNbRows(); ++row) {
        const int time = results.GetCellInt(row, start); // a server tells 0 also where there is none
        starts[size_t(row)] = time != 0 || starts[size_t(row)] == 0 ? time : last;
    }
    return starts;
}

// ---- The start list

// The lists go by hour, and so do the ranks, which the timing and the terminals follow. The last boat of a category that
// got one more has the hour of the first of the next, and starts before it.
void StartInOrder(CSqlTableChrono& results, int run)
{
    if (results.base->GetTable("Epreuve_Manche")->GetNbRows() == 0) return;
    const RunSettings settings = GetSettings(results, run);
    const int rank = results.GetRunColumn("Rang", run);
    if (run == 1) results.SetColumnsNull(results.GetColumnIndex("Heure_depart1"), 1);
    for (int row = results.GetNbRows() - 1; run > 1 && settings.listKind > ByRank && row >= 0; --row)
        if (results.GetCellInt(row, rank) < 1) results.RemoveRowAt(row);

    const bool goesByBib = PutInOrder(results, run, settings.listKind);
    SetStartTimes(results, run, settings, settings.keepsGaps && goesByBib);
    SortByNumbers(results, GetCategoryStarts(results, run));
    SortByNumbers(results, GetStarts(results, run));
    for (int row = 0; row < results.GetNbRows(); ++row) results.SetCellInt(row, rank, row + 1);
}

// The draw gave the ranks. The boats of a heat start together, those of the final one by one.
void StartHeats(CSqlTableChrono& results, int level)
{
    const RunSettings settings = GetSettings(results, level);
    const int start = results.GetRunColumn("Heure_depart", level), heat = results.GetRunColumn("Info", level),
              code = results.GetColumnIndex("Code_categorie");
    results.OrderBy(QString("Rang%1,Dossard,Code_coureur").arg(level));
    results.SetColumnsNull(start, 1);
    if (level == 1) return SetStartTimes(results, level, settings, false);

    QHash<std::pair<QString, QString>, int> times;
    for (int row = 0; settings.first && settings.interval && row < results.GetNbRows(); ++row) {
        const std::pair group(results.GetCell(row, code), results.GetCell(row, heat));
        if (!times.contains(group)) times.insert(group, Saturated(settings.first + times.size() * settings.interval));
        results.SetCellInt(row, start, times[group]);
    }
}

}

bool HasReversedStart(const CBase& base)
{
    const QString competition = QString::number(base.GetIdEvenement());
    return base.driver.SelectInt("Select Type_depart From Evenement Where Id = " + competition) == reversedStart;
}

bool StartsAsOne(const CBase& base, int run)
{
    const CSqlTable &runs = *base.GetTable("Epreuve_Manche"), &categories = *base.GetTable("Epreuve_Manche_Categorie");
    const int row = runs.FindRow(runs.GetColumnIndex("Code_manche"), CSqlLong(run));
    if (runs.GetCellInt(row, "Heure_depart") <= 0 || runs.GetCellInt(row, "Duree_inter_depart") <= 0) return false;
    return std::ranges::all_of(std::views::iota(0, categories.GetNbRows()), [&](int i) {
        return categories.GetCellInt(i, "Code_manche") != run || categories.GetCellInt(i, "Heure_depart") <= 0;
    });
}

std::optional<CategoryHours> ReadCategoryHours(const CBase& base, int run)
{
    const auto stored = base.driver.SelectTable(
        QString("Select Code_critere, Heure_depart From Epreuve_Manche_Categorie Where Id = %1 And Code_manche = %2 "
                "And Heure_depart >= %3")
            .arg(base.GetIdEpreuve())
            .arg(run)
            .arg(firstLight));
    if (!stored) return {};
    CategoryHours hours;
    for (int row = 0; row < stored->GetNbRows(); ++row)
        hours.insert(stored->GetCell(row, 0), stored->GetCellInt(row, 1));
    return hours;
}

bool HasGivenRanks(const CSqlTableChrono& results, int run)
{
    return run > 1 ? GetSettings(results, run).listKind >= ByRank : results.IsFinal();
}

static bool AreStartsManaged() { return profile().Number("BDD", "GestionRang", 1) != 0; }

void ManageStartRanks(CSqlTableChrono& results, int run)
{
    if (!AreStartsManaged()) return;
    if (run < 1) run = std::max(results.base->currentRun, 1);
    if (results.IsFreestyle()) StartHeats(results, run);
    else StartInOrder(results, run);
}

void ManageAllStartRanks(CSqlTableChrono& results)
{
    if (!AreStartsManaged()) return;
    CSqlTableChrono starts = results;
    const QHash<QString, int> rows = results.GetRowsByCode();
    const int code = starts.GetColumnIndex("Code_coureur");
    for (int run = 1; run <= results.nbRuns; ++run) {
        KeepFinalists(starts, run);
        ManageStartRanks(starts, run);
        for (const char* name : {"Rang", "Heure_depart"}) {
            const int column = starts.GetRunColumn(name, run);
            results.SetColumnsNull(column, 1);
            for (int row = 0; row < starts.GetNbRows(); ++row)
                starts.GetCellData(row, column)->CopyTo(*results.GetCellData(rows[starts.GetCell(row, code)], column));
        }
    }
}

static void KeepStartAtZero(CSqlTableChrono& results, int run)
{
    const int start = results.GetRunColumn("Heure_depart", run);
    const auto rows = std::views::iota(0, results.GetNbRows());
    if (std::ranges::all_of(rows, [&](int row) { return results.IsCellNull(row, start); })) return;
    const std::vector<int> starts = GetStarts(results, run);
    results.InsertColumnAt(
        start, {CSqlChronoOk0(), results.GetColumnName(start), results.GetColumn(start)->GetFormat()});
    for (int row : rows)
        if (starts[size_t(row)] != last) results.SetCellInt(row, start, starts[size_t(row)]);
    results.RemoveColumns(start + 1);
}

void KeepStartsAtZero(CSqlTableChrono& results)
{
    for (int run = 1; run <= results.nbRuns; ++run) KeepStartAtZero(results, run);
}

// ---- Hours that nobody knows

static bool AwaitsRunBefore(const CSqlTableChrono& entrants, int run, bool isOwnList)
{
    const bool isFinal = entrants.hasFinal && ChoosesFinalists(*entrants.base);
    if (GetSettings(entrants, run).listKind != Reversed && !isFinal) return false;
    if (isOwnList) return !HasBegun(entrants, run - 1);
    const RaceProgress before = GetProgress(entrants, run - 1);
    return before.nbDone < before.nbBoats;
}

void DropUnknownStarts(CSqlTableChrono& list, const CSqlTableChrono& entrants, int listedRun)
{
    for (int run = 2; run <= list.nbRuns; ++run)
        if (AwaitsRunBefore(entrants, run, run == listedRun))
            list.SetColumnsNull(list.GetRunColumn("Heure_depart", run), 1);
}
