#pragma once
#include "core/Random.h"
#include "data/values/SqlRecord.h"
#include <functional>
#include <optional>
#include <QStringList>

/// One row: a cell for each column.
using CSqlRow = std::vector<CSqlCell>;

struct SortKey {
    int column;
    bool descending = false;
};

/// What links a table to the one it refers to: columns[i] here holds a value of referenced[i] there.
struct CForeignKey {
    QString table;
    QStringList columns, referenced;
};

/// A table in memory: named, typed columns, which hold the current record as well, and rows. It comes from a query or is
/// built column by column; grids, rankings and reports all work on it.
///
///     CSqlTable table("Resultat");
///     int bib = table.AddColumn({CSqlLong(), "Dossard"});
///     table.AddRow();
///     table.SetCellInt(0, bib, 12);
///     table.OrderBy("Tps, Dossard Desc");
///
/// Rows and columns count from 0; a list of columns ends at the first that is not there. A loop over rows looks its
/// columns up once.
class CSqlTable {
public:
    explicit CSqlTable(QString name = {}) : name(std::move(name)) {}
    CSqlTable(const CSqlTable&) = default;
    CSqlTable(CSqlTable&&) = default;
    CSqlTable& operator=(const CSqlTable&) = default;
    CSqlTable& operator=(CSqlTable&&) = default;
    virtual ~CSqlTable() = default;
    std::unique_ptr<CSqlTable> CopyStructure() const; // name, columns and keys, no rows

    const QString& GetName() const { return name; }
    void SetName(const QString& text) { name = text; }

    // ---- Columns

    CSqlRecord& GetRecord() { return columns; } // the columns, and in their fields the current record
    const CSqlRecord& GetRecord() const { return columns; }
    int GetNbColumns() const { return columns.GetNbFields(); }
    int GetColumnIndex(const QString& column, Qt::CaseSensitivity s = Qt::CaseSensitive) const
    {
        return columns.GetFieldIndex(column, s);
    }
    CSqlField* GetColumn(int column) const { return columns.GetField(column); }
    CSqlField* GetColumn(const QString& column) const { return columns.GetField(column); }
    QString GetColumnName(int column) const;
    bool SetColumnFormat(const QString& column, const QString& format); // the three: false without the column
    bool SetColumnTitle(const QString& column, const QString& title);
    bool SetColumnWidth(const QString& column, int width);
    void SetColumnVisible(int column, bool visible);

    int AddColumn(CSqlField field); // its value fills the new cells
    bool InsertColumnAt(int position, CSqlField field);
    void RemoveColumns(int column, int count = 1);
    void RemoveColumn(const QString& column) { RemoveColumns(GetColumnIndex(column)); }

    // ---- Cells: out of range they are null, 0 and empty; setters answer false without the column. A name that no column
    // has fails a test, as in CSqlRecord

    int GetNbRows() const { return int(rows.size()); }
    CSqlData* GetCellData(int row, int column) const;
    bool IsCellNull(int row, int column) const;
    int GetCellInt(int row, int column) const;
    double GetCellDouble(int row, int column) const;
    virtual QString GetCell(int row, int column) const; // in the column's format; the title for a row out of range
    bool SetCellNull(int row, int column, bool isNull = true);
    bool SetCellInt(int row, int column, int value);
    bool SetCellDouble(int row, int column, double value);
    bool SetCellString(int row, int column, const QString& text);
    bool SetCell(int row, const QString& column, const QString& text); // "@@NULL" makes it null

    bool IsCellNull(int row, const QString& column) const { return IsCellNull(row, columns.GetNamedIndex(column)); }
    int GetCellInt(int row, const QString& column) const { return GetCellInt(row, columns.GetNamedIndex(column)); }
    double GetCellDouble(int row, const QString& column) const
    {
        return GetCellDouble(row, columns.GetNamedIndex(column));
    }
    QString GetCell(int row, const QString& column) const { return GetCell(row, columns.GetNamedIndex(column)); }
    bool SetCellNull(int row, const QString& column, bool isNull = true)
    {
        return SetCellNull(row, columns.GetNamedIndex(column), isNull);
    }
    bool SetCellInt(int row, const QString& column, int value)
    {
        return SetCellInt(row, columns.GetNamedIndex(column), value);
    }
    bool SetCellDouble(int row, const QString& column, double value)
    {
        return SetCellDouble(row, columns.GetNamedIndex(column), value);
    }
    bool SetCellString(int row, const QString& column, const QString& text)
    {
        return SetCellString(row, columns.GetNamedIndex(column), text);
    }

    bool CopyColumn(int target, int source);
    void SetColumnsNull(int column, int count, int firstRow = 0, int nbRows = -1);

    // ---- Rows

    int AddRow();                         // the current record
    int AddRow(const CSqlRecord& record); // by position; missing values are null
    void InsertRowAt(int position, const CSqlRecord& record);
    void InsertRowsFrom(int position, const CSqlTable& other);
    void RemoveRowAt(int row, int count = 1);
    void RemoveAllRows() { rows.clear(); }
    void SetNbRows(int count); // new rows are null
    void SwapRows(int a, int b) { rows[size_t(a)].swap(rows[size_t(b)]); }
    void CopyRowToRecord(int row) { CopyRowToRecord(row, columns); }
    void CopyRowToRecord(int row, CSqlRecord& record) const;
    void CopyRecordToRow(int row) { CopyRecordToRow(row, columns); }
    void CopyRecordToRow(int row, const CSqlRecord& record);
    bool IsRowNull(int row) const;
    QString RowText(int row, const QString& separator) const;

    int FindRow(int column, const CSqlData& value) const;       // -1: none; nulls are equal
    int FindRowText(int column, const QString& text) const;     // by what GetCell shows
    int FindRowSorted(int column, const CSqlData& value) const; // by bisection
    int FindColumnWithNull(const std::vector<int>& list) const;

    // ---- Order: null cells come last either way; rows with equal keys end in an order that is always the same

    void Sort(const std::vector<SortKey>& keys);
    void SortByColumn(int column, bool descending = false) { Sort({{column, descending}}); }
    void SortWith(const std::function<int(int a, int b)>& compare); // of two rows, by their numbers before the sort
    void OrderBy(const QString& order) { Sort(ParseOrder(order)); }
    void Shuffle(Random random);
    std::vector<SortKey> ParseOrder(const QString& order) const; // "Tps, Dossard Desc"; ends at an unknown name
    std::vector<int> ParseColumnList(const QString& names) const;
    QStringList GetColumnNames(const std::vector<int>& list) const;

    // ---- Selection by conditions such as "Dossard > 10 And Sexe = 'F' Or Categ In (K1H, C1)", read from left to right

    std::optional<std::vector<int>> SelectRows(const QString& condition) const;          // none when it does not parse
    std::unique_ptr<CSqlTable> Select(const QString& condition, int rowIdAt = -1) const; // with a column "@@rowid"
    std::unique_ptr<CSqlTable> SelectColumns(const QString& names) const
    {
        return ExtractColumns(ParseColumnList(names));
    }
    std::unique_ptr<CSqlTable> ExtractColumns(const std::vector<int>& list) const;

    /// Writes ranks into a column: 1, 2, 2, 4 where the texts of all keys are equal. Rows that the condition leaves out
    /// keep their cell; the rows end in the new order unless `keepOrder`.
    void SetRanking(int target, const QString& order, bool keepOrder, const QString& condition = {});

    // ---- Groups of adjacent rows that are equal in some columns

    struct Group {
        int first, last;
    };
    enum class Aggregated { Count, Sum, Avg, Max, Min, Prod };
    struct Aggregation {
        Aggregated kind = Aggregated::Count;
        int column = 0;
    };
    std::vector<Group> GroupBy(const std::vector<int>& keys) const;
    std::unique_ptr<CSqlTable> Aggregate(const std::vector<int>& keys, const std::vector<Aggregation>& list) const;

    // ---- What identifies a row in the database

    std::vector<int> keyColumns;
    std::vector<CForeignKey> foreignKeys;
    void SetKeyColumns(const QString& names) { keyColumns = ParseColumnList(names); }
    void SetKeyColumnsFromFlags();
    QString OrderClause() const;        // "Order By `Code_evenement`, `Dossard`"
    QString WhereClause(int row) const; // " Where `Code_evenement`=12 And `Dossard`=3"; the current record below 0

private:
    std::vector<int> SortedRows(const std::vector<SortKey>& keys) const;
    void PutInOrder(const std::vector<int>& order);
    CSqlRow EmptyRow() const;

    QString name;
    CSqlRecord columns;
    std::vector<CSqlRow> rows;
};
