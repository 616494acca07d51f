#pragma once
#include "timing/race/RaceDesk.h"
#include <QSet>

/// Some columns and rows of a desk's results, for a grid. It holds no values: it shows theirs as they are now.
///
///     ResultsExcerpt boats(desk, desk.GetResults());
///     boats.AddBoat();
///     boats.AddResult();
///     boats.Fill();
///     grid.SetTableColumns(&boats, boats.GetUsualColumns());
class ResultsExcerpt : public CSqlTable {
public:
    ResultsExcerpt(const RaceDesk& desk, const CSqlTableChrono& source) : desk(desk), source(source) {}

    // ---- Columns, which keep the names that they have in the results. Their numbers are answered

    enum Use { Usual, OnDemand };
    int Add(const QString& name, const QString& title, int width, Use use = Usual);
    int AddOfRun(const char* name, const QString& title, int width, Use use = Usual);
    void AddBoat(Use club);
    int AddTime();    // at the finish line
    int AddPenalty(); // of a slalom; else -1
    void AddResult(); // of this run; from the second on, those before and the race's
    QString GetUsualColumns() const { return usual.join(','); }
    QString GetLayoutName() const; // the same for all races that have these columns

    // ---- Rows

    QSet<QString> hidden; // Code_coureur
    void Fill(
        const char* required = nullptr); // those that are not hidden, and have something in that column of the run
    int GetSourceRow(int row) const { return row >= 0 && row < GetNbRows() ? sourceRows[size_t(row)] : -1; }
    int FindSourceRow(int sourceRow) const; // -1: it is not here
    const std::vector<int>& GetSourceRows() const { return sourceRows; }

    // ---- Cells

    using CSqlTable::GetCell;
    QString GetCell(int row, int column) const override; // empty for no time
    const CSqlData* GetValue(int row, int column) const; // null: there is none

private:
    const RaceDesk& desk;
    const CSqlTableChrono& source;
    std::vector<int> sourceColumns, sourceRows;
    QStringList usual;
};
