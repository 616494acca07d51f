#include "results/SplitTimes.h"

static void RankPositions(CSqlTableChrono& results, int time, int rank)
{
    results.SortByColumn(time);
    for (int row = 0; row < results.GetNbRows(); ++row)
        results.SetCellInt(row, rank, results.IsCellNull(row, time) ? -1 : row + 1);
}

void ComputeSplitTimes(CSqlTableChrono& results, int run, int count)
{
    const auto addTime = [&](const QString& name, const QString& format) {
        const int column = results.GetColumnIndex(name);
        return column >= 0 ? column : results.AddColumn({CSqlChrono(), name, format});
    };
    const auto addRank = [&](const QString& name) {
        const int column = results.GetColumnIndex(name);
        return column >= 0 ? column : results.AddColumn({CSqlClt(), name});
    };
    std::vector<int> times; // at each point, then at the finish
    for (int split = 1; split <= count; ++split)
        times.push_back(addTime(QString("Inter%1").arg(split), results.GetTimeColumnFormat()));
    for (int column : times) results.SetColumnsNull(column, 1); // they may hold another run
    times.push_back(results.GetRunColumn("Tps", run));

    const CSqlTable& stored = *results.base->GetTable("Resultat_Inter");
    results.base->LoadEventTable(stored.GetName(), -1, " And Code_manche = " + QString::number(run));
    const int code = stored.GetColumnIndex("Code_coureur"), point = stored.GetColumnIndex("Code_inter"),
              time = stored.GetColumnIndex("Tps_chrono");
    const QHash<QString, int> rows = results.GetRowsByCode();
    for (int i = 0; i < stored.GetNbRows(); ++i) {
        const int row = rows.value(stored.GetCell(i, code), -1), split = stored.GetCellInt(i, point);
        if (split >= 1 && split <= count) results.SetCellInt(row, times[size_t(split - 1)], stored.GetCellInt(i, time));
    }

    for (int split = 1; split <= count; ++split) {
        const QString name =
            split < count ? QString("I%1-I%2").arg(split + 1).arg(split) : QString("Fin-I%1").arg(split);
        const int rank = addRank(QString("CltI%1").arg(split)), section = addTime(name, results.GetTimeFormat()),
                  sectionRank = addRank("Clt" + name), from = times[size_t(split - 1)], to = times[size_t(split)];
        for (int row = 0; row < results.GetNbRows(); ++row) {
            const int start = results.GetCellInt(row, from), end = results.GetCellInt(row, to);
            results.SetCellInt(row, section, start > 0 && end > start ? end - start : 0);
        }
        RankPositions(results, from, rank);
        RankPositions(results, section, sectionRank);
    }
}
