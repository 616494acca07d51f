#include "results/LoadResults.h"
#include "results/KnockOut.h"

bool IsLongDistance(const QString& activity) { return !QStringList{"SLA", "CHA-CMB", "FRE"}.contains(activity); }

static void KeepRound(CSqlTableChrono& results, int round)
{
    for (int row = results.GetNbRows() - 1; row >= 0; --row)
        if (!IsInRound(results, row, round)) results.RemoveRowAt(row);
}

std::unique_ptr<CSqlTableChrono> LoadResults(CBase& race, bool ofRun)
{
    const bool isLongDistance = IsLongDistance(race.GetCodeActivite());
    auto results = isLongDistance ? std::make_unique<CSqlTableChronoLD>() : std::make_unique<CSqlTableChrono>();
    if (ofRun) results->Load(race);
    else results->LoadEveryBoat(race);
    if (ofRun && results->isKnockOut) KeepRound(*results, race.currentRun);
    return results;
}
