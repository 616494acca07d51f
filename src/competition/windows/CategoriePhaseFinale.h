#pragma once
#include "competition/FinalRace.h"
#include "grid/GridTable.h"
#include "ui/Window.h"

/// Asks how many boats of each category of the current race qualify, and stores it.
class CDialogCategoriePhaseFinale : public CResizingDialog {
public:
    CDialogCategoriePhaseFinale(CBase& base, QWidget* parent, int target = toFinal);
    void accept() override;

protected:
    QStringList GetTyped() override;

private:
    CBase& base;
    CSqlTable& counts;
    const int target;
    CGridTable grid;
};
