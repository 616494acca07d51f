#pragma once
#include "grid/GridCtrlTable.h"
#include "ui/Window.h"

/// Shows a pasted text cut into columns, before the window of the grid takes it over. The window hears of it through the
/// grid: GCN_PASTEINIT when it has opened, GCN_PASTECOLUMN on a click in a column (answered 1, the notice's text becomes
/// its title) and GCN_PASTEOK, where it reads the table (answered 1, the dialog closes).
class CGridCtrlPasteDlg : public CResizingDialog {
public:
    CGridCtrlPasteDlg(CGridCtrl& grid, const QString& text);
    void accept() override;
    CSqlTable table; // a text column for each field
    QCheckBox headings{"Utilisation de la première ligne pour les entêtes"};

protected:
    void showEvent(QShowEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    void Cut();
    void AskForTitle(CCellID cell);
    int Send(GridNotice code, CCellID cell = {0, 0}, QString* title = nullptr);

    CGridCtrl& grid;
    const QString text;
    QCheckBox tab{"Tabulation"}, semicolon{"Point Virgule"}, other{"Autre"};
    QLineEdit characters;
    QCheckBox dropColumns{"Suppression des Colonnes Vides "}, dropLines{"Suppression des Lignes Vides "};
    CGridCtrlTable preview;
    bool told = false;
};

/// For CGridCtrl::paste: opens the dialog on the text of the clipboard.
void PasteWithDialog(CGridCtrl& grid);
