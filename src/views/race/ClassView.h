#pragma once
#include "timing/race/SlalomRules.h"
#include "views/race/RaceView.h"

/// The input view of a slalom.
class CClassView : public RaceView {
public:
    /// What it leaves to its frame.
    struct Tools {
        std::function<void()> toggleManualEntry, toggleTimingBar, exportRace;
    };
    CClassView(RaceDesk& desk, SlalomRules& rules, CBestClassView& ranking, const Tools& tools);

private:
    void Delete(int firstBib, int lastBib, int kind) override;
    void PrintJudgeSheet();

    SlalomRules& rules;
};
