#include "data/engines/SqlDriver.h"
#include "data/values/SqlText.h"

CSqlDriver* theSqlDriver = nullptr;

void CSqlDriver::SetEngine(std::unique_ptr<CSqlEngine> newEngine, Code newCode)
{
    engine = std::move(newEngine);
    code = newCode;
}

// ---- Single values

int CSqlDriver::SelectInt(const QString& query, int missing)
{
    CSqlRecord record;
    const CSqlField& value = record.AddField({CSqlLong(), "Value"});
    return Select(query, record) && !value.IsNull() ? value->GetLong() : missing;
}

QString CSqlDriver::SelectString(const QString& query, const QString& missing)
{
    CSqlRecord record;
    const CSqlField& value = record.AddField({CSqlString(), "Value"});
    return Select(query, record) && !value.IsNull() ? value.GetString() : missing;
}

// ---- Rows

// The row as a record. A rank that was copied, as that of every row is, has lost its null flag and reads -1.
static CSqlRecord RecordOf(const CSqlTable& table, int row)
{
    CSqlRecord record = table.GetRecord();
    if (row < 0) {
        table.GetRecord().CopyValuesTo(record);
        return record;
    }
    table.CopyRowToRecord(row, record);
    for (int c = 0; c < record.GetNbFields(); ++c)
        if (auto* rank = dynamic_cast<CSqlClt*>(&record.GetField(c)->GetData()); rank && rank->GetLong() == -1)
            rank->SetNull();
    return record;
}

bool CSqlDriver::RowExists(const CSqlTable& table, int row)
{
    if (table.GetName().isEmpty() || table.keyColumns.empty()) return false;
    return SelectInt("Select count(*) From " + SqlName(table.GetName()) + table.WhereClause(row)) > 0;
}

bool CSqlDriver::InsertRow(const CSqlTable& table, int row)
{
    return !table.GetName().isEmpty() && engine->Insert(table.GetName(), RecordOf(table, row));
}

bool CSqlDriver::UpdateRow(const CSqlTable& table, int row)
{
    if (table.GetName().isEmpty()) return false;
    const CSqlRecord record = RecordOf(table, row);
    QStringList parts;
    for (int c = 0; c < record.GetNbFields(); ++c)
        if (std::find(table.keyColumns.begin(), table.keyColumns.end(), c) == table.keyColumns.end())
            parts << SqlName(record.GetField(c)->GetName()) + "=" + record.GetField(c)->GetData().GetSqlValue();
    if (parts.isEmpty()) return true;
    return Execute("Update " + SqlName(table.GetName()) + " Set " + parts.join(", ") + table.WhereClause(row));
}

bool CSqlDriver::UpdateCell(const CSqlTable& table, int row, const QString& column)
{
    const int c = table.GetColumnIndex(column);
    if (table.GetName().isEmpty() || c < 0) return false;
    const CSqlData& value = row < 0 ? table.GetColumn(c)->GetData() : *table.GetCellData(row, c);
    return Execute("Update " + SqlName(table.GetName()) + " Set " + SqlName(column) + "=" + value.GetSqlValue() +
                   table.WhereClause(row));
}

bool CSqlDriver::DeleteRow(const CSqlTable& table, int row)
{
    if (table.GetName().isEmpty()) return false;
    return Execute("Delete From " + SqlName(table.GetName()) + table.WhereClause(row));
}

bool CSqlDriver::FlushRow(const CSqlTable& table, int row)
{
    return RowExists(table, row) ? UpdateRow(table, row) : InsertRow(table, row);
}

bool CSqlDriver::InsertAllRows(const CSqlTable& table)
{
    return table.GetNbRows() == 0 || (!table.GetName().isEmpty() && engine->InsertTable(table));
}

bool CSqlDriver::FlushAllRows(const CSqlTable& table)
{
    return table.GetNbRows() == 0 || (!table.GetName().isEmpty() && engine->InsertTable(table, true));
}

// ---- Tables

int CSqlDriver::LoadTable(CSqlTable& table, const QString& query, int most, bool clear)
{
    if (clear) table.RemoveAllRows();
    if (most == 0) return 0;
    const int cursor = OpenCursor(query, table.GetRecord());
    if (cursor < 0) return -1;
    int count = 0;
    while (Foreach(cursor) && (++count <= most || most < 0)) table.AddRow();
    return CloseCursor(cursor) ? count : -1;
}

int CSqlDriver::ReloadTable(CSqlTable& table)
{
    if (table.GetName().isEmpty()) return 0;
    return LoadTable(table, "Select * From " + SqlName(table.GetName()) + " " + table.OrderClause());
}

std::unique_ptr<CSqlTable> CSqlDriver::SelectTable(const QString& query)
{
    auto table = std::make_unique<CSqlTable>();
    const int cursor = OpenCursorRecord(query, table->GetRecord());
    if (cursor < 0) return nullptr;
    while (Foreach(cursor)) table->AddRow();
    return CloseCursor(cursor) ? std::move(table) : nullptr;
}
