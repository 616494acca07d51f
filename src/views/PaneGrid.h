#pragma once
#include "grid/GridTable.h"

/// A grid of a timing window. It keeps its columns and its font in the profile, and never sorts.
class PaneGrid : public CGridTable {
public:
    PaneGrid() { EnableSort(false); }
    ~PaneGrid() override { SaveLayout(); }

    void Show(CSqlTable& rows, const QString& columnNames, const QString& section, const QString& prefix);
    void FollowColumns(); // after a change of its table's columns: those that it shows stand elsewhere there
    void KeepFont(const QString& section, const char* key);
    void Copy() const; // all rows as they are shown, for a spreadsheet

protected:
    void keyPressEvent(QKeyEvent* event) override;
    QString GetColumnName(int column) const;
    void EditCell(int row, int column) override;
    QString typedText; // into the cell, before its editor makes "Nt" of what is no time

private:
    void SaveLayout();

    QString layoutSection, layoutPrefix;
    CSqlTable shape; // the columns when they were laid out: by now the table may have others
};
