#include "editions/reports/RegroupedList.h"
#include "core/Number.h"

int StartInterval::Of(const QString& category) const
{
    return std::max(ofCategories.isEmpty() ? ofRun : ofCategories.value(category), 0);
}

CSqlTable Regroup(const CSqlTable& sorted, const QString& order, const std::vector<StartInterval>& intervals)
{
    CSqlTable groups;
    const int name = groups.AddColumn({CSqlChar(255), "@REGROUP"}), count = groups.AddColumn({CSqlLong(), "@COUNT"});
    for (size_t run = 1; run <= intervals.size(); ++run)
        groups.AddColumn({CSqlChrono(), "@DUREE_M" + QString::number(run), "[P10]%-1h%2m:%2s"});

    const std::vector<SortKey> keys = sorted.ParseOrder(order);
    const int category = sorted.GetColumnIndex("Code_categorie");
    std::optional<QString> last;
    for (int row = 0; row < sorted.GetNbRows(); ++row) {
        QString key;
        for (const SortKey& column : keys) key += PrintedText(sorted, row, column.column) + " ";
        if (std::exchange(last, key) != key) groups.SetCellString(groups.AddRow(), name, key);

        const int group = groups.GetNbRows() - 1;
        const auto add = [&](int column, qint64 value) {
            groups.SetCellInt(group, column, Saturated(groups.GetCellInt(group, column) + value));
        };
        add(count, 1);
        for (int run = 1; run <= std::ssize(intervals); ++run)
            add(count + run, intervals[size_t(run - 1)].Of(sorted.GetCell(row, category)));
    }
    return groups;
}

std::vector<StartInterval> StartIntervals(const CBase& base)
{
    CSqlTable runs = *base.GetTable("Epreuve_Manche");
    runs.OrderBy("Code_manche");
    std::vector<StartInterval> intervals;
    for (int run = 1; run <= base.nbRuns; ++run)
        intervals.push_back({runs.GetCellInt(run - 1, "Duree_inter_depart"),
            GetSettingsByCode(*base.GetTable("Epreuve_Manche_Categorie"),
                "Code_manche = " + QString::number(run),
                "Code_critere",
                "Duree_inter_depart")});
    return intervals;
}
