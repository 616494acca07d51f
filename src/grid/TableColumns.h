#pragma once
#include "data/tables/SqlTable.h"
#include "grid/Axis.h"
#include "grid/ColumnLayout.h"

/// What the grids over a table in memory have in common: the table, and which of its columns they show. Edits are written
/// into the table, not into the database. Before its owner inserts, deletes or sorts rows, an edited grid needs
/// StopInPlaceEdit, which stores what is being typed where it belongs; afterwards every grid needs a Refresh.
class TableColumns {
public:
    /// Shows these columns of the table, else the first ones of its family; a CGridCtrlTable keeps those it showed
    /// before. What SaveColumnLayout kept in the section of the profile comes first, unless it lacks one of
    /// the typedColumns.
    void SetTable(CSqlTable* newTable, const std::vector<int>& wanted = {}, const QString& section = {},
        const QString& prefix = {})
    {
        Bind(newTable, wanted, section, prefix);
    }
    void SetTableColumns(
        CSqlTable* newTable, const QString& names, const QString& section = {}, const QString& prefix = {});
    CSqlTable* GetTable() const { return table; }
    QString typedColumns; // by their names, before the table is set: nobody can hide them

    int TableColumn(int column) const;         // -1: a fixed one, or none
    int FindColumn(const QString& name) const; // of the grid, in any letter case; -1: not shown
    ColumnLayout GetShownColumns() const;
    bool SaveColumnLayout(const QString& section, const QString& prefix = {}) const;

protected:
    explicit TableColumns(Axis& sizes) : sizes(sizes) {}
    virtual ~TableColumns() = default;
    virtual void Bind(
        CSqlTable* newTable, const std::vector<int>& wanted, const QString& section, const QString& prefix) = 0;
    virtual int DefaultWidth(int tableColumn) const = 0;
    virtual std::vector<int> FirstColumns() const { return FindVisibleColumns(*table); }

    /// The columns of a new table, by the rule of SetTable. None: they stay as they are.
    std::optional<ColumnLayout> LayoutFor(
        const std::vector<int>& wanted, const QString& section, const QString& prefix);

    bool HidesTyped(const ColumnLayout& layout) const;

    CSqlTable* table = nullptr;
    std::vector<int> shown; // the table's column for each column behind the fixed ones

private:
    Axis& sizes; // of the grid's columns
};
