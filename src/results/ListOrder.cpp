#include "results/ListOrder.h"
#include "results/FinalRun.h"

static int EmptyColumn(CSqlTableChrono& results, const QString& name, const CSqlData& value)
{
    if (!results.GetColumn(name)) results.AddColumn({value, name});
    const int column = results.GetColumnIndex(name);
    results.SetColumnsNull(column, 1);
    return column;
}

static QString TimeSoFarOf(int run) { return run < 1 ? "@EN_COURSE" : "@EN_COURSE" + QString::number(run); }

// Who came further than the last boat with a result, and than all who are underway, is ahead of them also with a status.
static void PlaceStatuses(CSqlTableChrono& results, int run, int target)
{
    const int time = results.GetRunColumn("Tps", run);
    int lowest = std::numeric_limits<int>::max(), underway = 0;
    for (int row = 0; row < results.GetNbRows(); ++row) {
        const int stage = GetStage(results, row, run);
        if (results.GetCellInt(row, time) > 0) lowest = std::min(lowest, stage);
        else if (!results.IsCellNull(row, target)) underway = std::max(underway, stage);
    }
    for (int row = 0; row < results.GetNbRows(); ++row)
        if (const int stage = GetStage(results, row, run);
            results.GetCellInt(row, time) < 0 && stage > std::max(lowest, underway))
            results.SetCellDouble(row, target, 0.5 - stage);
}

// 0 for a result, or below it the further the boat came, above it who is underway, null for a status or nothing. Who has
// more runs behind him comes first.
void AddTimesSoFar(CSqlTableChrono& results, int run)
{
    std::vector<std::pair<int, int>> runs;
    for (int each = std::max(run, 1); each <= (run < 1 ? results.nbRuns : run); ++each)
        runs.emplace_back(results.GetRunColumn("Tps", each), results.GetRunColumn("Tps_chrono", each));

    constexpr double missingRun = 1e10;
    const int target = EmptyColumn(results, TimeSoFarOf(run), CSqlDouble()), time = results.GetRunColumn("Tps", run);
    for (int row = 0; row < results.GetNbRows(); ++row) {
        double soFar = 0;
        for (const auto& [judged, raw] : runs) {
            const int known = results.GetCellInt(row, results.GetCellInt(row, judged) > 0 ? judged : raw);
            soFar += known > 0 ? known : missingRun;
        }
        const int result = results.GetCellInt(row, time);
        if (result > 0) results.SetCellDouble(row, target, -GetStage(results, row, run));
        else if (result == ChronoNone && soFar < double(runs.size()) * missingRun) {
            const bool isForPlaces = run > 0 && GetStage(results, row, run) == 1; // of a round
            results.SetCellDouble(row, target, soFar + (isForPlaces ? missingRun : 0));
        }
    }
    if (results.HasStages()) PlaceStatuses(results, run, target);
}

bool IsUnderway(const CSqlTable& results, int row, int run)
{
    const int column = results.GetColumnIndex(TimeSoFarOf(run));
    return !results.IsCellNull(row, column) && results.GetCellDouble(row, column) > 0;
}

bool IsAmongResults(const CSqlTable& results, int row, int run)
{
    const int column = results.GetColumnIndex(TimeSoFarOf(run));
    return !results.IsCellNull(row, column) && results.GetCellDouble(row, column) <= 0;
}

void AddCategoryStarts(CSqlTableChrono& results, int run)
{
    const int target = EmptyColumn(results, "@DEPART_CATEGORIE" + QString::number(run), CSqlLong()),
              category = results.GetColumnIndex("Code_categorie"), start = results.GetRunColumn("Heure_depart", run);
    QHash<QString, int> first;
    for (int row = 0; row < results.GetNbRows(); ++row) {
        if (results.IsCellNull(row, start)) continue;
        const int time = results.GetCellInt(row, start);
        const QString code = results.GetCell(row, category);
        first[code] = std::min(first.value(code, time), time);
    }
    for (int row = 0; row < results.GetNbRows(); ++row)
        if (const auto found = first.constFind(results.GetCell(row, category)); found != first.cend())
            results.SetCellInt(row, target, *found);
}

void OrderAsRead(CSqlTableChrono& results, const QString& order)
{
    static const QRegularExpression special(
        R"(^(Tps|@DEPART_CATEGORIE)(\d*)(\s+DESC)?$)", QRegularExpression::CaseInsensitiveOption);
    if (results.IsFreestyle()) return results.OrderBy(order);
    QStringList keys;
    for (const QString& key : order.split(',')) {
        const QRegularExpressionMatch found = special.match(key.trimmed());
        const int run = found.captured(2).toInt();
        if (found.captured(1).startsWith('@')) AddCategoryStarts(results, run);
        else if (found.hasMatch()) {
            AddTimesSoFar(results, run);
            keys << TimeSoFarOf(run) + found.captured(3);
        }
        keys << key;
    }
    results.OrderBy(keys.join(','));
}
