#pragma once
#include "competition/EditedTable.h"
#include "grid/GridTable.h"
#include "ui/Window.h"

/// The grid of a reference table: a green or red mark tells whether a row is as stored. Rows of the federation can be
/// edited by its administrators only.
class CGridTableBrowse : public CGridTable {
public:
    explicit CGridTableBrowse(const EditedTable& rows) : rows(rows) {}

protected:
    void DrawCell(QPainter& painter, const QRect& area, int row, int column) override;
    void EditCell(int row, int column) override;

private:
    const EditedTable& rows;
};

/// Maintains one of the reference tables: "AGE", "CATEGORIE", "EMBARCATION", "ADMCOEF" (coefficients between categories)
/// or "ADMPTS" (types of competitions, with the way points are computed).
class CBrowseGrid : public CResizingDialog {
public:
    CBrowseGrid(CBase& base, QWidget* parent, const QString& key, const QString& title);
    void accept() override; // saves, and stays
    void reject() override; // offers to save what was typed

private:
    struct Description;
    static const Description& Describe(const QString& key);
    void ShowColumns();
    void OnValueChanged(int row, int column);
    void Refuse(int row, int column, const QString& why); // empties the cell
    void StartRow(int row);
    void Add();
    void Delete();
    int FindIncomplete() const;

    const Description& table;
    EditedTable rows;
    CGridTableBrowse grid{rows};
    CKeyButton add{"Ajouter (@F6@)"}, remove{"Supprimer (@F8@)"}, identify{"Identifier (@F9@)"};
    bool isTelling = false;
};
