// Rows between a file and tables in memory, beside the same work on the bare library.
#include "BareSqlite.h"
#include "Bench.h"
#include "Fixture.h"

namespace {

void Fill(CSqlRecord& record, int row)
{
    for (int c = 0; c < record.GetNbFields(); ++c) {
        CSqlData& value = record.GetField(c)->GetData();
        if (c % 3 == 2 && record.GetField(c)->GetFlags() & CSqlField::AcceptsNull) value.SetNull();
        else if (value.GetType() == CSqlData::Long) value.SetLong(row + c);
        else if (value.GetType() == CSqlData::Double) value.SetDouble((row + c) / 8.0);
        else if (value.IsDate()) value.SetPlainText("2009/07/14");
        else value.SetPlainText(QString("Eaux vives n° %1").arg(row * c % 997));
    }
}

void AddRows(CSqlTable& table, int count)
{
    for (int row = 0; row < count; ++row) {
        Fill(table.GetRecord(), row);
        table.AddRow();
    }
}

// With the 60 columns of a result and its run.
void LoadBoats()
{
    Database database;
    CSqlTable table("Bateaux");
    for (const char* name : {"Resultat", "Resultat_Manche"}) {
        const CSqlTable& part = *database.base.GetTable(name);
        for (int c = 0; c < part.GetNbColumns(); ++c) {
            CSqlField field = *part.GetColumn(c);
            field.SetName(field.GetName() + QString::number(table.GetNbColumns()));
            table.AddColumn(std::move(field));
        }
    }
    database.driver.Execute(database.driver.GetEngine().GetCreateTableText(table));
    AddRows(table, 5000);
    database.driver.InsertAllRows(table);
    const BareSqlite bare(database.path);
    Compare(
        "load 5,000 boats x 60 columns / bare SQLite",
        [&] { Require(database.driver.ReloadTable(table) == 5000, "load"); },
        [&] { bare.ReadAll("Select * From Bateaux"); },
        Ratio(3));
}

void InsertLicensees()
{
    Database database;
    CSqlTable& table = *database.base.GetTable("Liste_Coureur");
    AddRows(table, 60000);
    const int columns = table.GetNbColumns();
    std::vector<std::pair<int, QByteArray>> values;
    for (int row = 0; row < table.GetNbRows(); ++row)
        for (int c = 0; c < columns; ++c) {
            const CSqlData& value = *table.GetCellData(row, c);
            const bool number = value.GetType() == CSqlData::Long;
            values.emplace_back(number ? value.GetLong() : 0, number ? QByteArray() : value.GetPlainText().toUtf8());
        }

    const BareSqlite bare(database.path);
    const auto insertBare = [&] {
        bare.Execute("Begin Immediate");
        const auto statement =
            bare.Prepare("Insert Into Liste_Coureur Values (" + QString("?,").repeated(columns).chopped(1) + ")");
        for (size_t i = 0; i < values.size(); ++i) {
            const auto& [number, text] = values[i];
            const int parameter = int(i) % columns + 1;
            if (text.isNull()) sqlite3_bind_int(statement.get(), parameter, number);
            else sqlite3_bind_text(statement.get(), parameter, text, int(text.size()), SQLITE_STATIC);
            if (parameter < columns) continue;
            Require(sqlite3_step(statement.get()) == SQLITE_DONE, "bare insert");
            sqlite3_reset(statement.get());
        }
        bare.Execute("Commit");
    };
    const auto insert = [&] { Require(database.driver.InsertAllRows(table), "insert"); };
    const auto empty = [&] { bare.Execute("Delete From Liste_Coureur"); };
    Compare("insert 60,000 licensees / bare SQLite", {insert, empty}, {insertBare, empty}, Ratio(2));
}

}

void Measure()
{
    LoadBoats();
    InsertLicensees();
}
