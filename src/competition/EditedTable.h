#pragma once
#include "data/Base.h"

/// Rows of a database table that people edit in a grid. Each knows the key under which the database has it, so that a
/// changed code renames the row and does not add another; "Flag" is null as long as it is as stored.
///
///     EditedTable ages(base, "Age", "Code");
///     ages.SetCellString(2, "Code", "CAD");
///     ages.Save({2});
class EditedTable : public CSqlTable {
public:
    EditedTable(CBase& base, const QString& name, const QString& order);

    bool IsEmpty(int row) const; // a new one, into which nothing was typed
    int AddEmptyRow();           // unless the last one is; answers its place
    bool IsChanged(int row) const { return !IsCellNull(row, flag); }
    void SetChanged(int row, bool changed = true) { SetCellString(row, flag, changed ? "." : ""); }

    bool HasUnsaved() const;
    int FindDuplicate() const;     // a changed row with the key of another; -1: none
    int FindLost() const;          // a row that got another code, though boats wear the one that it had; -1: none
    int CountBoats(int row) const; // registered ones that wear the stored code of an age, a category or a boat type

    void Remove(int row);
    bool Save(const std::vector<int>& changed); // with what was removed: all, or nothing and false; the loaded table
                                                // follows

private:
    CBase& base;
    const QString all;        // the query
    const int flag, storedAs; // the condition that finds the row; null for a new one
    QStringList removed;      // conditions
};
