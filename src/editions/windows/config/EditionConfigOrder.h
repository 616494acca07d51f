#pragma once
#include "editions/windows/config/EditionConfigChild.h"
#include "grid/GridCtrl.h"

/// A row for each key of a sort. Its check cells read as words.
class CGridCtrlConfigOrder : public CGridCtrl {
public:
    CGridCtrlConfigOrder();
    CGridCell* GetCell(int row, int column) override;
};

/// The order of a report and its breaks. Nothing fills the page, and it stores nothing.
class CEditionConfigOrder : public CEditionConfigChild {
public:
    CEditionConfigOrder();

private:
    CGridCtrlConfigOrder grid;
    QCheckBox pageBreak{"Saut de page après chaque rupture"},
        summary{"Impression section récapitulative à chaque rupture "};
};
