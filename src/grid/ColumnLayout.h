#pragma once
#include <optional>
#include <QString>
#include <vector>

class CSqlTable;

/// A column that a grid shows: which of its table's, and how wide.
struct ShownColumn {
    int column, width;
    bool operator==(const ShownColumn&) const = default;
};
using ColumnLayout = std::vector<ShownColumn>;

/// The columns with these names, as "Code, Libelle" in any letter case. Names that the table lacks are left out.
std::vector<int> FindColumns(const CSqlTable& table, const QString& names);
std::vector<int> FindVisibleColumns(const CSqlTable& table);

/// The columns of a grid between two runs: "Dossard,40|Bateau,120|" in the section of its window, under the prefix,
/// "Grid:" and the table's name. Columns that the table no longer has are left out; none: nothing was kept.
std::optional<ColumnLayout> LoadColumnLayout(
    const CSqlTable& table, const QString& section, const QString& prefix = {});
bool SaveColumnLayout(const CSqlTable& table, const ColumnLayout& columns, const QString& section,
    const QString& prefix = {}, bool areSized = false);
bool AreColumnsSized(
    const CSqlTable& table, const QString& section, const QString& prefix); // by the user: they stay so
