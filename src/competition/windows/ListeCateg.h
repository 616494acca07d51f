#pragma once
#include "grid/GridTable.h"
#include "results/SqlTableChrono.h"
#include "ui/Window.h"

/// Asks which categories of the current competition a ranking is to show:
///
///     CListeCateg dialog(base, results, true, this);
///     if (dialog.exec()) ranking.selection = dialog.selection;
class CListeCateg : public CResizingDialog {
public:
    CListeCateg(CBase& base, const CSqlTableChrono& results, bool several, QWidget* parent);
    void accept() override;
    CSqlTableChrono::Selection selection; // without a condition: all boats

private:
    void Filter();

    const CSqlTableChrono& results;
    const bool several;
    CGridTable grid;
    CKeyButton all{"Toutes les Embarcations (@F5@)"}, filter{"Filtrage (@F6@)"};
};
