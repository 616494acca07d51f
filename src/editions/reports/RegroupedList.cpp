#include "editions/reports/RegroupedList.h"
#include "core/Number.h"

CSqlTable Regroup(const CSqlTable& sorted, const QString& order, const std::vector<int>& intervals)
{
    CSqlTable groups;
    const int name = groups.AddColumn({CSqlChar(255), "@REGROUP"}), count = groups.AddColumn({CSqlLong(), "@COUNT"});
    for (size_t run = 1; run <= intervals.size(); ++run)
        groups.AddColumn({CSqlChrono(), "@DUREE_M" + QString::number(run), "[P10]%-1h%2m:%2s"});

    const std::vector<SortKey> keys = sorted.ParseOrder(order);
    std::optional<QString> last;
    for (int row = 0; row < sorted.GetNbRows(); ++row) {
        QString key;
        for (const SortKey& column : keys) key += PrintedText(sorted, row, column.column) + " ";
        if (std::exchange(last, key) != key) groups.SetCellString(groups.AddRow(), name, key);

        const int group = groups.GetNbRows() - 1, boats = groups.GetCellInt(group, count) + 1;
        groups.SetCellInt(group, count, boats);
        for (int run = 1; run <= std::ssize(intervals); ++run)
            groups.SetCellInt(group, count + run, Saturated(qint64(intervals[size_t(run - 1)]) * boats));
    }
    return groups;
}

std::vector<int> StartIntervals(const CBase& base)
{
    CSqlTable runs = *base.GetTable("Epreuve_Manche");
    runs.OrderBy("Code_manche");
    std::vector<int> intervals;
    for (int row = 0; row < base.nbRuns; ++row)
        intervals.push_back(std::max(runs.GetCellInt(row, "Duree_inter_depart"), 0));
    return intervals;
}
