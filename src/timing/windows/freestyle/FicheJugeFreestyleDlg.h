#pragma once
#include "grid/GridCtrl.h"
#include "ui/Banner.h"
#include "ui/Window.h"

/// The sheet on which a judge ticks the figures of a ride to add them up. It stores nothing: the note is then typed.
class CFicheJugeFreestyleDlg : public CResizingDialog {
public:
    CFicheJugeFreestyleDlg(const QString& boat, const QString& noteColumn, QWidget* parent); // "Notation_C1_M2_J3"

private:
    void AddHeader();
    void AddFigures();
    void AddTotalRow();
    void AddUp();

    CWndBanner boatBand, judgeBand;
    CKeyButton previousBoat{"Précédent"}, nextBoat{"Suivant"}, previousJudge{"Précédent"}, nextJudge{"Suivant"};
    CGridCtrl grid;
};
