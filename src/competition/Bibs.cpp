#include "competition/Bibs.h"
#include "data/values/SqlText.h"
#include <algorithm>
#include <map>

QString DescribeDuplicates(const CSqlTable& boats)
{
    std::map<int, int> wearers;
    for (int row = 0, bib = boats.GetColumnIndex("Dossard"); row < boats.GetNbRows(); ++row)
        if (const int number = boats.GetCellInt(row, bib); number > 0) ++wearers[number];
    QString text;
    for (const auto& [bib, count] : wearers)
        if (count > 1) text += QString::number(bib) + "\n";
    return text;
}

bool SaveBibs(CBase& base, const CSqlTable& boats)
{
    const int code = boats.GetColumnIndex("Code_coureur"), bib = boats.GetColumnIndex("Dossard");
    Transaction transaction(base.driver);
    for (int row = 0; row < boats.GetNbRows(); ++row) {
        const int number = boats.GetCellInt(row, bib);
        if (!base.driver.Execute(
                QString("Update Resultat Set Dossard = %1 Where Code_evenement = %2 And Code_coureur = ")
                    .arg(number > 0 ? QString::number(number) : "null")
                    .arg(base.GetIdEvenement()) +
                SqlText(boats.GetCell(row, code))))
            return false;
    }
    return transaction.Commit();
}

static void ForEachBib(
    const std::vector<CSqlTable*>& tables, const std::function<void(CSqlTable&, int row, int column)>& change)
{
    for (CSqlTable* table : tables)
        for (int row = 0, column = table->GetColumnIndex("Dossard"); row < table->GetNbRows(); ++row)
            if (!table->IsCellNull(row, column)) change(*table, row, column);
}

bool ShiftBibs(CBase& base, const std::vector<CSqlTable*>& tables, int from, int by)
{
    if (!base.driver.Execute(
            QString("Update Resultat Set Dossard = Dossard + (%1) Where Code_evenement = %2 And Dossard >= %3")
                .arg(by)
                .arg(base.GetIdEvenement())
                .arg(from)))
        return false;
    ForEachBib(tables, [&](CSqlTable& table, int row, int column) {
        if (const int bib = table.GetCellInt(row, column); bib >= from) table.SetCellInt(row, column, bib + by);
    });
    return true;
}

bool ClearBibs(CBase& base, const std::vector<CSqlTable*>& tables, int first, int last)
{
    if (!base.driver.Execute(
            QString("Update Resultat Set Dossard = null Where Code_evenement = %1 And Dossard >= %2 And Dossard <= %3")
                .arg(base.GetIdEvenement())
                .arg(first)
                .arg(last)))
        return false;
    ForEachBib(tables, [&](CSqlTable& table, int row, int column) {
        if (const int bib = table.GetCellInt(row, column); bib >= first && bib <= last) table.SetCellNull(row, column);
    });
    return true;
}

void DrawRemaining(CSqlTable& boats, int first, RemainingOrder order, Random random)
{
    if (order == RemainingOrder::PointsAscending) boats.OrderBy("Point ASC");
    if (order == RemainingOrder::PointsDescending) { // who has no points comes first here
        const int points = boats.GetColumnIndex("Point");
        boats.SortWith([&](int a, int b) {
            const bool noneA = boats.IsCellNull(a, points), noneB = boats.IsCellNull(b, points);
            if (noneA || noneB) return int(noneA) - int(noneB);
            return boats.GetCellData(a, points)->Compare(*boats.GetCellData(b, points));
        });
    }
    const int bib = boats.GetColumnIndex("Dossard");
    std::vector<int> without;
    for (int row = 0; row < boats.GetNbRows(); ++row)
        if (boats.GetCellInt(row, bib) < 1) without.push_back(row);
    std::vector<int> numbers(without.size());
    for (size_t i = 0; i < numbers.size(); ++i) numbers[i] = std::max(first, 1) + int(i);
    for (int row : without) {
        const auto number =
            numbers.begin() + (order == RemainingOrder::Random ? random.Next() % int(numbers.size()) : 0);
        boats.SetCellInt(row, bib, *number);
        numbers.erase(number);
    }
}

void CopyBibs(const CSqlTable& from, CSqlTable& to)
{
    QHash<QString, int> rows;
    for (int row = to.GetNbRows() - 1, code = to.GetColumnIndex("Code_coureur"); row >= 0; --row)
        rows[to.GetCell(row, code)] = row;
    const int code = from.GetColumnIndex("Code_coureur"), bib = from.GetColumnIndex("Dossard"),
              target = to.GetColumnIndex("Dossard");
    for (int row = 0; row < from.GetNbRows(); ++row)
        if (const int at = rows.value(from.GetCell(row, code), -1); at >= 0)
            from.GetCellData(row, bib)->CopyTo(*to.GetCellData(at, target));
}

int GetHighestBib(const CSqlTable& boats)
{
    int highest = 0;
    for (int row = 0, bib = boats.GetColumnIndex("Dossard"); row < boats.GetNbRows(); ++row)
        highest = std::max(highest, boats.GetCellInt(row, bib));
    return highest;
}
