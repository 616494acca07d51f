#pragma once
#include "data/Base.h"
#include "devices/link/InfoTrameTCPIP.h"
#include <QDeadlineTimer>

/// The competition that is open here, among those of the linked computers: run 1 of one is not run 1 of another. Its number
/// tells only on a common database. A copy has another one, and its title may have been corrected since.
class LinkedRace {
public:
    LinkedRace(CBase& base, int competition);
    const RaceMark& GetMark() const { return own; }
    bool IsOther(const RaceMark& heard) const; // false also for a station that does not say

private:
    bool IsKnown(int title) const; // here, as that of another one

    CSqlDriver& driver;
    RaceMark own;
    mutable std::vector<RaceMark> others;
    mutable QDeadlineTimer readAgain;
};
