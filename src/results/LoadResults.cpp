#include "results/LoadResults.h"

bool IsLongDistance(const QString& activity) { return !QStringList{"SLA", "CHA-CMB", "FRE"}.contains(activity); }

std::unique_ptr<CSqlTableChrono> LoadResults(CBase& race, bool ofRun)
{
    const bool isLongDistance = IsLongDistance(race.GetCodeActivite());
    auto results = isLongDistance ? std::make_unique<CSqlTableChronoLD>() : std::make_unique<CSqlTableChrono>();
    if (ofRun) results->Load(race);
    else results->LoadEveryBoat(race);
    return results;
}
