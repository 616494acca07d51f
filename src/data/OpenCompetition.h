#pragma once
#include "data/Base.h"

/// What a window times or judges, for as long as it is open. The other computers on the same server know it; one that is
/// gone is forgotten there.
class OpenCompetition {
public:
    explicit OpenCompetition(const CBase& base); // its current one
    ~OpenCompetition();
    Q_DISABLE_COPY(OpenCompetition)
    const int id;

private:
    void Mark(bool open) const;
    CSqlDriver& driver;
};

bool IsOpenElsewhere(const CBase& base, const std::vector<int>& competitions); // any of them
