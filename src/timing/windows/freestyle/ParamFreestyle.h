#pragma once
#include "grid/GridCtrl.h"
#include "timing/freestyle/JudgingSettings.h"
#include "ui/Window.h"

/// Asks how the current freestyle is judged, and stores it: the judges, the levels held, and how each category rides them.
class CParamFreestyle : public CResizingDialog {
public:
    CParamFreestyle(CBase& base, QWidget* parent);
    void accept() override;
    bool HasCategories() const { return !rules.empty(); } // else there is nothing to set

private:
    void ShowRules();
    void ShowRule(int row, const LevelRule& rule);
    void TakeCell(int row, int column);

    CBase& base;
    const JudgingSettings stored;
    std::vector<LevelRule> rules;  // at all levels: those that are not ticked keep what was typed
    std::vector<LevelRule*> shown; // by the rows of the grid
    NumberEdit nbJudges{2};
    std::map<int, QCheckBox> held; // by level
    CGridCtrl grid;
    QLabel legend{
        "1M : meilleur run    2M : deux meilleurs runs    MS : total saisi    - : la catégorie passe cette phase"};
};
