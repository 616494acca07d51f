#pragma once
#include "grid/GridTable.h"
#include "timing/RunTiming.h"
#include "timing/tools/BoatTimes.h"
#include "ui/Banner.h"
#include "ui/Window.h"

/// Lists the boats of the run that is being timed, those without a time first, and gives the chosen one a status.
class CNt : public CResizingDialog {
public:
    CNt(RunTiming& timing, QWidget* parent);
    void Refresh(); // whenever the timing has changed: impulses go on meanwhile

protected:
    bool OnKey(const QKeyEvent& key) override;

private:
    void Choose(int row);
    void TakeImpulse(Channel channel);
    void SetStatus(int status);

    RunTiming& timing;
    BoatTimes boats;
    QLabel count;
    CLabel impulse; // of the last key, with its boat
    CGridTable grid;
    // The keys of the timing window
    CKeyButton absent{"Absent (@F11@)"}, abandon{"Abandon (@F12@)"}, disqualified{"Disqualifié (@F9@)"};
};
