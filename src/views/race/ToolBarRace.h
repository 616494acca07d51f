#pragma once
#include "timing/race/LongDistanceRules.h"
#include <QtWidgets>

/// The counters of a long-distance race, in one line.
class CToolBarRace : public QWidget {
public:
    CToolBarRace();
    void SetCounters(const RaceCounters& counters);

private:
    std::array<QLabel, 6> values;
};
