#pragma once
#include "timing/race/LongDistanceRules.h"
#include "views/race/RaceView.h"

/// The input view of a long-distance race, at the finish or at an intermediate post.
class CClassLDView : public RaceView {
public:
    CClassLDView(RaceDesk& desk, LongDistanceRules& rules, CBestClassView& ranking);

private:
    void Delete(int firstBib, int lastBib, int) override { rules.Delete(firstBib, lastBib); }
    void SetStatus(int status) override;

    LongDistanceRules& rules;
    QAction scrolls{"Défilement du classement"}, follows{"Suivi des arrivées"}; // in the grid's menu
};
