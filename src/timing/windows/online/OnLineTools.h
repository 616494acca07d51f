#pragma once
#include "timing/windows/dialogs/Nt.h"
#include "timing/windows/tools/ToolbarDatasprint.h"
#include "timing/windows/tools/ToolBarOuvreur.h"

/// What floats above the window of on-line timing and follows its run: the openers' bar, the lights of the radio
/// receiver, and the list of boats without a time. It gives that window their commands.
class OnLineTools {
public:
    OnLineTools(QWidget& frame, RunTiming& timing);
    void ShowBars(bool hasReceiver); // those that the race calls for, once the frame is on the screen
    void Refresh();

    CToolbarDatasprint receiverBar;

private:
    bool HasMedals() const { return timing.GetMedals().GetNbRows() > 0; }
    bool IsOuvreurBarShown() const { return ouvreurBar && ouvreurBar->isVisible(); }
    void ShowOuvreurBar();
    void ListUntreated();

    QWidget& frame;
    RunTiming& timing;
    std::optional<CToolBarOuvreur> ouvreurBar;
    std::optional<CNt> untreated;
};
