#include "data/documents/IniTable.h"
#include "core/Folders.h"
#include "core/Text1252.h"
#include "data/engines/SqlSqlite.h"

CIniTable::CIniTable()
{
    auto table = std::make_unique<CSqlTable>("Ini");
    table->AddColumn({CSqlLong(), "Id"});
    for (const char* column : {"Data", "Type", "Section", "Key"}) table->AddColumn({CSqlText(), column});
    for (int column = 0; column < table->GetNbColumns(); ++column)
        table->GetColumn(column)->SetFlags(CSqlField::AcceptsNull);
    CSqlBase catalogue;
    catalogue.AddTable(std::move(table));
    driver.SetEngine(CopyCatalogueToDatabase(catalogue, ":memory:"), CSqlDriver::Sqlite);
}

bool CIniTable::Save(bool force)
{
    if (fileName.isEmpty() || (!modified && !force)) return false;
    const auto lines = driver.SelectTable("Select Data From Ini Order By Id");
    if (!lines) return false;
    QString text;
    for (int row = 0; row < lines->GetNbRows(); ++row) text += lines->GetCell(row, 0) + "\n";
    if (!SaveFile(fileName, To1252OrUtf8(text))) return false;
    modified = false;
    return true;
}
