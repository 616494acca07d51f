#pragma once
#include "grid/ColumnLayout.h"
#include "grid/GridCtrl.h"
#include "ui/Window.h"

class CSqlTable;

/// Columns of a table, a line each: what both sides of the dialog below show.
class GridColumnList : public CGridCtrl {
public:
    explicit GridColumnList(const QString& heading);
    void Fill(const CSqlTable& table, const ColumnLayout& columns, const std::vector<int>& selected = {});
    std::vector<int> GetSelected() const; // places in the list

protected:
    void resizeEvent(QResizeEvent* event) override;
};

/// The user chooses which columns of a table a grid shows, in which order and how wide:
///     CGridCtrlColumnsDlg dialog(table, shown, characterWidth, parent);
///     if (dialog.exec()) shown = dialog.active;
class CGridCtrlColumnsDlg : public CResizingDialog {
public:
    CGridCtrlColumnsDlg(const CSqlTable& table, const ColumnLayout& shown, int characterWidth, QWidget* parent);
    ColumnLayout active; // the shown ones

private:
    void Transfer(
        GridColumnList& fromList, ColumnLayout& from, ColumnLayout& to, const QString& nothing, const QString& caption);
    void Move(int step);
    void ShowWidth();
    void Fill(const std::vector<int>& selected = {});

    const CSqlTable& table;
    ColumnLayout available;
    QWidget body;
    GridColumnList availableList{"Colonnes Disponibles ..."}, activeList{"Colonnes Actives ..."};
    CKeyButton add{"@F5@ Ajouter >>"}, remove{"<< Supprimer @F6@"}, up{"Monter @F7@"}, down{"Descendre @F8@"};
    NumberEdit width{5};
};

/// The same with two plain lists, without widths: which columns of the table, in which order.
class CArrangeGridColumns : public CResizingDialog {
public:
    CArrangeGridColumns(const CSqlTable& table, const std::vector<int>& shown, QWidget* parent);
    std::vector<int> GetShown() const;

private:
    void Transfer(QListWidget& from, QListWidget& to);
    void Move(int step);

    QListWidget available, shownList;
    CKeyButton add{"@F5@ Ajouter >>"}, remove{"<< Supprimer @F6@"}, up{"Monter @F7@"}, down{"Descendre @F8@"};
};
