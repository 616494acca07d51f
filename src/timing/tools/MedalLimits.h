#pragma once
#include "data/Base.h"

/// The times within which medals are won, as they are shown. They follow from the base time: that of the best opener,
/// corrected by his handicap. Until an opener has both, there are only labels and bounds.
struct MedalLimits {
    explicit MedalLimits(CBase& base); // from its loaded openers and medals

    QString ouvreur, handicap, time, baseTime;

    struct Medal {
        QString label, bound, limit;
    };
    std::vector<Medal> medals;
};
