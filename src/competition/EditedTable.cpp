#include "competition/EditedTable.h"
#include "data/values/SqlText.h"

EditedTable::EditedTable(CBase& base, const QString& name, const QString& order)
    : CSqlTable(*base.GetTable(name)->CopyStructure()),
      base(base),
      all("Select * From " + name + " Order By " + order),
      flag(AddColumn({CSqlChar(1), "Flag", {}, "", 1})),
      storedAs(AddColumn({CSqlString(), "StoredAs"}))
{
    SetColumnTitle("Flag", "");
    SetColumnVisible(storedAs, false);
    const auto stored = base.driver.SelectTable(all);
    for (int row = 0; stored && row < stored->GetNbRows(); ++row) {
        stored->CopyRowToRecord(row);
        GetRecord().SetNull();
        stored->GetRecord().CopyValuesByNameTo(GetRecord());
        GetRecord().SetString("StoredAs", WhereClause(-1));
        AddRow();
    }
}

bool EditedTable::IsEmpty(int row) const
{
    for (int column = 0; column < flag; ++column)
        if (!IsCellNull(row, column)) return false;
    return IsCellNull(row, storedAs);
}

bool EditedTable::HasUnsaved() const
{
    if (!removed.isEmpty()) return true;
    for (int row = 0; row < GetNbRows(); ++row)
        if (IsChanged(row) && !IsEmpty(row)) return true;
    return false;
}

int EditedTable::FindDuplicate() const
{
    QHash<QString, int> counts;
    for (int row = 0; row < GetNbRows(); ++row) ++counts[WhereClause(row)];
    for (int row = 0; row < GetNbRows(); ++row)
        if (IsChanged(row) && !IsEmpty(row) && counts[WhereClause(row)] > 1) return row;
    return -1;
}

int EditedTable::AddEmptyRow()
{
    const int last = GetNbRows() - 1;
    if (last >= 0 && IsEmpty(last)) return last;
    GetRecord().SetNull();
    return AddRow();
}

int EditedTable::CountBoats(int row) const
{
    const QString column = "Code_" + GetName().toLower();
    if (IsCellNull(row, storedAs) || !base.GetTable("Resultat")->GetColumn(column)) return 0;
    return base.driver.SelectInt("Select Count(*) From Resultat Where " + column + " In (Select Code From " +
                                 SqlName(GetName()) + GetCell(row, storedAs) + ")");
}

int EditedTable::FindLost() const
{
    for (int row = 0; row < GetNbRows(); ++row)
        if (IsChanged(row) && GetCell(row, storedAs) != WhereClause(row) && CountBoats(row)) return row;
    return -1;
}

void EditedTable::Remove(int row)
{
    if (!IsCellNull(row, storedAs)) removed << GetCell(row, storedAs);
    RemoveRowAt(row);
}

bool EditedTable::Save(const std::vector<int>& changed)
{
    CSqlTable written(*this);
    written.RemoveAllRows();
    written.RemoveColumns(flag, 2);
    QStringList gone = removed; // all before the first insertion: two rows may have exchanged their codes
    for (int row : changed) {
        if (!IsCellNull(row, storedAs)) gone << GetCell(row, storedAs);
        CopyRowToRecord(row);
        GetRecord().CopyValuesByNameTo(written.GetRecord());
        written.AddRow();
    }
    Transaction transaction(base.driver);
    for (const QString& condition : gone)
        if (!base.driver.Execute("Delete From " + SqlName(GetName()) + condition)) return false;
    if (!base.driver.InsertAllRows(written) || !transaction.Commit()) return false;
    removed.clear();
    for (int row : changed) {
        SetCellString(row, storedAs, WhereClause(row));
        SetChanged(row, false);
    }
    base.driver.LoadTable(*base.GetTable(GetName()), all);
    return true;
}
