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
};

/// What all choosers of columns share: buttons and keys that take columns in and out, and change their order.
class ColumnChooser : public CResizingDialog {
protected:
    ColumnChooser(int templateId, QWidget* parent);
    virtual void Add() = 0;
    virtual void Remove() = 0;
    virtual void Move(int step) = 0;
    CKeyButton add{"@F5@ Ajouter >>"}, remove{"<< Supprimer @F6@"}, up{"Monter @F7@"}, down{"Descendre @F8@"};
};

/// The user chooses which columns of a table a grid shows, in which order and how wide:
///     CGridCtrlColumnsDlg dialog(table, shown, characterWidth, parent);
///     if (dialog.exec()) shown = dialog.active;
class CGridCtrlColumnsDlg : public ColumnChooser {
public:
    CGridCtrlColumnsDlg(const CSqlTable& table, const ColumnLayout& shown, int characterWidth, QWidget* parent);
    ColumnLayout active; // the shown ones

private:
    void Add() override;
    void Remove() override;
    void Move(int step) override;
    void Transfer(
        GridColumnList& fromList, ColumnLayout& from, ColumnLayout& to, const QString& nothing, const QString& caption);
    void ShowWidth();
    void Fill(const std::vector<int>& selected = {});

    const CSqlTable& table;
    ColumnLayout available;
    GridColumnList availableList{"Colonnes Disponibles ..."}, activeList{"Colonnes Actives ..."};
    NumberEdit width{5};
};

/// The same with two plain lists, without widths: which columns of the table, in which order.
class CArrangeGridColumns : public ColumnChooser {
public:
    CArrangeGridColumns(const CSqlTable& table, const std::vector<int>& shown, QWidget* parent);
    std::vector<int> GetShown() const;

private:
    void Add() override { Transfer(available, shownList); }
    void Remove() override { Transfer(shownList, available); }
    void Move(int step) override;
    void Transfer(QListWidget& from, QListWidget& to);

    QListWidget available, shownList;
};
