#include "data/OpenCompetition.h"
#include "data/engines/LiveWrites.h"
#include <algorithm>

static QString MarkOf(int competition) { return "ondalis " + QString::number(competition); }

OpenCompetition::OpenCompetition(const CBase& base) : id(base.GetIdEvenement()), driver(base.driver) { Mark(true); }
OpenCompetition::~OpenCompetition() { Mark(false); }

void OpenCompetition::Mark(bool open) const
{
    const BriefWaits brief(driver);
    driver.GetEngine().SetMark(MarkOf(id), open);
}

bool IsOpenElsewhere(const CBase& base, const std::vector<int>& competitions)
{
    return std::ranges::any_of(competitions,
        [&engine = base.driver.GetEngine()](int competition) { return engine.IsMarkedElsewhere(MarkOf(competition)); });
}
