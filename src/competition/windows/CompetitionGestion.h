#pragma once
#include "grid/GridCtrl.h"
#include "ui/Window.h"
class COrpaDoc;

/// Competitions, their races and the categories of those in one grid, where each level folds. It shows a sample.
class CGridCtrlCompetition : public CGridCtrl {
public:
    CGridCtrlCompetition();
    void ToggleBlock(int row, int column); // at the marker of a competition or of a race

private:
    void AddCompetition(int number);
    void ShowRow(int row, bool shown) { SetRowHeight(row, shown ? 32 : 0); }
};

/// The other form of the competitions' window, which the setting [BDD] Evolution = 2013 opens.
class CCompetitionGestion : public CResizingView {
public:
    explicit CCompetitionGestion(COrpaDoc& document);

private:
    CGridCtrlCompetition grid;
};
