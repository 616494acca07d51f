#pragma once
#include "grid/GridTable.h"

/// A grid over a table of RunTiming. It keeps its columns and its font in the profile, never sorts and never writes into
/// its table: what was typed goes to StoreText.
class TimingGrid : public CGridTable {
public:
    TimingGrid();
    ~TimingGrid() override { SaveLayout(); }

    void Show(CSqlTable& rows, const QString& columnNames, const QString& section, const QString& prefix);
    void KeepFont(const QString& section, const char* key);
    void GoTo(int row, const QString& column = "Dossard");
    int FindText(const QString& column, const QString& text) const; // the first row; -1 without one

protected:
    /// Once an edit is over and has changed the text. A bib that is half typed when a function key is pressed is another
    /// boat's, so nothing is stored before.
    virtual void StoreText(const QString& /*column*/, const QString& /*text*/) {}

    QString GetColumnName(int column) const;
    void EditCell(int row, int column) override;
    void OnEndEdit(GridEditResult& result) override;

private:
    void SaveLayout() const;

    QString layoutSection, layoutPrefix;
    QString textBefore; // of the cell that is being edited
};
