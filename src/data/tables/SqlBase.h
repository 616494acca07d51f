#pragma once
#include "data/tables/SqlTable.h"
#include <QHash>

/// Tables by their exact name, in the order in which they were added: the catalogue of a database.
class CSqlBase {
public:
    CSqlBase() = default;
    virtual ~CSqlBase() = default;
    CSqlBase(const CSqlBase& other); // with all rows
    CSqlBase& operator=(const CSqlBase&) = delete;

    CSqlTable* AddTable(std::unique_ptr<CSqlTable> table); // replaces one of the same name
    CSqlTable* GetTable(const QString& name) const { return byName.value(name); }
    CSqlRecord* GetTableRecord(const QString& name) const; // its current record
    CSqlField* GetTableField(const QString& name, const QString& field) const;
    const std::vector<std::unique_ptr<CSqlTable>>& GetTables() const { return tables; }
    void RemoveTable(const QString& name);
    void RemoveAllTables();

private:
    std::vector<std::unique_ptr<CSqlTable>> tables;
    QHash<QString, CSqlTable*> byName;
};
