#include "data/tables/SqlTable.h"
#include "data/values/SqlText.h"
#include <algorithm>
#include <QStringList>

std::unique_ptr<CSqlTable> CSqlTable::CopyStructure() const
{
    auto copy = std::make_unique<CSqlTable>(name);
    copy->columns = columns;
    copy->keyColumns = keyColumns;
    copy->foreignKeys = foreignKeys;
    return copy;
}

// ---- Columns

QString CSqlTable::GetColumnName(int column) const
{
    const CSqlField* field = GetColumn(column);
    if (!field) field = GetColumn(0);
    return field ? field->GetName() : QString();
}

bool CSqlTable::SetColumnFormat(const QString& column, const QString& format)
{
    CSqlField* field = GetColumn(column);
    if (field) field->SetFormat(format);
    return field;
}

bool CSqlTable::SetColumnTitle(const QString& column, const QString& title)
{
    CSqlField* field = GetColumn(column);
    if (field) field->SetTitle(title);
    return field;
}

bool CSqlTable::SetColumnWidth(const QString& column, int width)
{
    CSqlField* field = GetColumn(column);
    if (field) field->SetWidth(width);
    return field;
}

void CSqlTable::SetColumnVisible(int column, bool visible)
{
    if (CSqlField* field = GetColumn(column))
        field->SetFlags(visible ? CSqlField::Visible : 0, visible ? 0 : CSqlField::Visible);
}

int CSqlTable::AddColumn(CSqlField field)
{
    InsertColumnAt(GetNbColumns(), std::move(field));
    return GetNbColumns() - 1;
}

bool CSqlTable::InsertColumnAt(int position, CSqlField field)
{
    if (position < 0 || position > GetNbColumns()) return false;
    const CSqlData& value = columns.InsertFieldAt(position, std::move(field)).GetData();
    for (CSqlRow& row : rows) row.emplace(row.begin() + position, value);
    return true;
}

void CSqlTable::RemoveColumns(int column, int count)
{
    if (column < 0 || column >= GetNbColumns() || count < 1) return;
    count = std::min(count, GetNbColumns() - column);
    columns.RemoveFields(column, count);
    for (CSqlRow& row : rows) row.erase(row.begin() + column, row.begin() + column + count);
}

// ---- Cells

CSqlData* CSqlTable::GetCellData(int row, int column) const
{
    if (row < 0 || row >= GetNbRows() || column < 0 || column >= GetNbColumns()) return nullptr;
    return &*rows[size_t(row)][size_t(column)];
}

bool CSqlTable::IsCellNull(int row, int column) const
{
    const CSqlData* cell = GetCellData(row, column);
    return !cell || cell->IsNull();
}

int CSqlTable::GetCellInt(int row, int column) const
{
    const CSqlData* cell = GetCellData(row, column);
    return cell ? cell->GetLong() : 0;
}

double CSqlTable::GetCellDouble(int row, int column) const
{
    const CSqlData* cell = GetCellData(row, column);
    return cell ? cell->GetDouble() : 0;
}

QString CSqlTable::GetCell(int row, int column) const
{
    const CSqlField* field = GetColumn(column);
    if (!field) return {};
    const CSqlData* cell = GetCellData(row, column);
    return cell ? cell->Format(field->GetFormat()) : field->GetTitle();
}

bool CSqlTable::SetCellNull(int row, int column, bool isNull)
{
    CSqlData* cell = GetCellData(row, column);
    if (cell) cell->SetNull(isNull);
    return cell;
}

bool CSqlTable::SetCellInt(int row, int column, int value)
{
    CSqlData* cell = GetCellData(row, column);
    if (cell) cell->SetLong(value);
    return cell;
}

bool CSqlTable::SetCellDouble(int row, int column, double value)
{
    CSqlData* cell = GetCellData(row, column);
    if (cell) cell->SetDouble(value);
    return cell;
}

bool CSqlTable::SetCellString(int row, int column, const QString& text)
{
    CSqlData* cell = GetCellData(row, column);
    if (cell) cell->SetString(text, GetColumn(column)->GetFormat());
    return cell;
}

bool CSqlTable::SetCell(int row, const QString& column, const QString& text)
{
    const int at = columns.GetNamedIndex(column);
    return text == "@@NULL" ? SetCellNull(row, at) : SetCellString(row, at, text);
}

bool CSqlTable::CopyColumn(int target, int source)
{
    if (!GetColumn(target) || !GetColumn(source)) return false;
    for (CSqlRow& row : rows) row[size_t(source)]->CopyTo(*row[size_t(target)]);
    return true;
}

void CSqlTable::SetColumnsNull(int column, int count, int firstRow, int nbRows)
{
    const int end = firstRow < 0 || nbRows < 0 ? GetNbRows() : std::min(firstRow + nbRows, GetNbRows());
    for (int row = std::max(firstRow, 0); row < end; ++row)
        for (int c = column; c < column + count; ++c) SetCellNull(row, c);
}

// ---- Rows

// With room for some more columns where there are many: results get theirs once they are loaded.
CSqlRow CSqlTable::EmptyRow() const
{
    CSqlRow row;
    row.reserve(size_t(GetNbColumns()) * 17 / 16);
    return row;
}

void CSqlTable::InsertRowAt(int position, const CSqlRecord& record)
{
    CSqlRow row = EmptyRow();
    for (int c = 0; c < GetNbColumns(); ++c) {
        const CSqlData& model = columns.GetField(c)->GetData();
        const CSqlField* given = record.GetField(c);
        if (given && typeid(given->GetData()) == typeid(model)) {
            row.emplace_back(given->GetData());
            continue;
        }
        row.emplace_back(model);
        if (given) given->GetData().CopyTo(*row.back());
        else row.back()->SetNull();
    }
    rows.insert(rows.begin() + std::clamp(position, 0, GetNbRows()), std::move(row));
}

int CSqlTable::AddRow()
{
    CSqlRow& row = rows.emplace_back(EmptyRow());
    for (int c = 0; c < GetNbColumns(); ++c) row.emplace_back(columns.GetField(c)->GetData());
    return GetNbRows() - 1;
}

int CSqlTable::AddRow(const CSqlRecord& record)
{
    InsertRowAt(GetNbRows(), record);
    return GetNbRows() - 1;
}

void CSqlTable::InsertRowsFrom(int position, const CSqlTable& other)
{
    CSqlRecord record = other.columns;
    for (int i = 0, count = other.GetNbRows(); i < count; ++i) {
        other.CopyRowToRecord(i, record);
        InsertRowAt(position + i, record);
    }
}

void CSqlTable::RemoveRowAt(int row, int count)
{
    if (row >= 0 && row < GetNbRows() && count > 0)
        rows.erase(rows.begin() + row, rows.begin() + std::min(row + count, GetNbRows()));
}

void CSqlTable::SetNbRows(int count)
{
    if (count < GetNbRows()) return RemoveRowAt(std::max(count, 0), GetNbRows());
    if (count == GetNbRows()) return;
    columns.SetNull();
    while (GetNbRows() < count) AddRow();
}

void CSqlTable::CopyRowToRecord(int row, CSqlRecord& record) const
{
    for (int c = 0; c < std::min(GetNbColumns(), record.GetNbFields()); ++c)
        rows[size_t(row)][size_t(c)]->CopyTo(record.GetField(c)->GetData());
}

void CSqlTable::CopyRecordToRow(int row, const CSqlRecord& record)
{
    for (int c = 0; c < std::min(GetNbColumns(), record.GetNbFields()); ++c)
        record.GetField(c)->GetData().CopyTo(*rows[size_t(row)][size_t(c)]);
}

bool CSqlTable::IsRowNull(int row) const
{
    if (row < 0 || row >= GetNbRows()) return true;
    return std::all_of(
        rows[size_t(row)].begin(), rows[size_t(row)].end(), [](const CSqlCell& cell) { return cell->IsNull(); });
}

QString CSqlTable::RowText(int row, const QString& separator) const
{
    QStringList texts;
    for (int c = 0; c < GetNbColumns(); ++c) {
        const CSqlData* cell = GetCellData(row, c);
        texts << (cell ? cell->Format() : GetColumnName(c));
    }
    return texts.join(separator);
}

// ---- Finding

int CSqlTable::FindRow(int column, const CSqlData& value) const
{
    if (!GetColumn(column)) return -1;
    for (size_t row = 0; row < rows.size(); ++row)
        if (rows[row][size_t(column)]->Compare(value) == 0) return int(row);
    return -1;
}

int CSqlTable::FindRowText(int column, const QString& text) const
{
    if (!GetColumn(column)) return -1;
    for (int row = 0; row < GetNbRows(); ++row)
        if (GetCell(row, column) == text) return row;
    return -1;
}

int CSqlTable::FindRowSorted(int column, const CSqlData& value) const
{
    if (!GetColumn(column) || rows.empty()) return -1;
    const int nulls = rows[0][size_t(column)]->IsNull() ? -1 : 1; // a query puts them first, Sort puts them last
    const auto compare = [&](const CSqlData& cell) {
        if (cell.IsNull()) return value.IsNull() ? 0 : nulls;
        return value.IsNull() ? -nulls : cell.Compare(value);
    };
    int low = 0, high = GetNbRows();
    while (low < high) {
        const int middle = low + (high - low) / 2, order = compare(*rows[size_t(middle)][size_t(column)]);
        if (order == 0) return middle;
        if (order < 0) low = middle + 1;
        else high = middle;
    }
    return -1;
}

int CSqlTable::FindColumnWithNull(const std::vector<int>& list) const
{
    for (int column : list)
        for (int row = 0; row < GetNbRows(); ++row)
            if (IsCellNull(row, column)) return column;
    return -1;
}

// ---- Keys

void CSqlTable::SetKeyColumnsFromFlags()
{
    keyColumns.clear();
    for (int c = 0; c < GetNbColumns(); ++c)
        if (GetColumn(c)->GetFlags() & CSqlField::Key) keyColumns.push_back(c);
}

QString CSqlTable::OrderClause() const
{
    return keyColumns.empty() ? QString() : "Order By " + SqlNames(GetColumnNames(keyColumns));
}

QString CSqlTable::WhereClause(int row) const
{
    QStringList parts;
    for (int column : keyColumns) {
        const CSqlData& value = row < 0 ? GetColumn(column)->GetData() : *rows[size_t(row)][size_t(column)];
        const QString text = value.GetSqlValue();
        parts << SqlName(GetColumnName(column)) + (text == "null" ? " Is " : "=") + text;
    }
    return " Where " + parts.join(" And ");
}
