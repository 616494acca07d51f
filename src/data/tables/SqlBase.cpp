#include "data/tables/SqlBase.h"
#include <algorithm>

CSqlBase::CSqlBase(const CSqlBase& other)
{
    for (const auto& table : other.tables) AddTable(std::make_unique<CSqlTable>(*table));
}

CSqlTable* CSqlBase::AddTable(std::unique_ptr<CSqlTable> table)
{
    RemoveTable(table->GetName());
    CSqlTable* added = tables.emplace_back(std::move(table)).get();
    return byName[added->GetName()] = added;
}

CSqlRecord* CSqlBase::GetTableRecord(const QString& name) const
{
    CSqlTable* table = GetTable(name);
    return table ? &table->GetRecord() : nullptr;
}

CSqlField* CSqlBase::GetTableField(const QString& name, const QString& field) const
{
    const CSqlTable* table = GetTable(name);
    return table ? table->GetColumn(field) : nullptr;
}

void CSqlBase::RemoveTable(const QString& name)
{
    const CSqlTable* removed = byName.take(name);
    std::erase_if(tables, [&](const auto& table) { return table.get() == removed; });
}

void CSqlBase::RemoveAllTables()
{
    byName.clear();
    tables.clear();
}
