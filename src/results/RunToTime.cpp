#include "results/RunToTime.h"
#include "results/FinalRun.h"
#include "results/KnockOut.h"
#include <algorithm>

namespace {

/// The boats that start in a run, but for those with a status there.
struct Starters {
    int nbDone = 0;
    QList<int> missing = {}; // the bibs of the others
};

Starters FindStarters(const CSqlTableChrono& results, int run, bool isOnLine)
{
    const int column = results.GetColumnIndex("Dossard"),
              result = results.GetRunColumn(isOnLine ? "Tps_chrono" : "Tps", run);
    Starters starters;
    for (int row = 0; row < results.GetNbRows(); ++row) {
        const int bib = results.GetCellInt(row, column), time = results.GetCellInt(row, result);
        const bool isBeaten = results.isKnockOut ? !IsInRound(results, row, run)
                                                 : results.hasFinal && run > 1 && IsEliminated(results, row);
        if (bib < 1 || isBeaten || time < 0) continue;
        if (time == ChronoNone) starters.missing << bib;
        else ++starters.nbDone;
    }
    return starters;
}

QString OfStarts(const CSqlTableChrono& results)
{
    return " From Resultat_Chrono Where Origine = 'D' And Heure > 0 And Dossard > 0 And Code_evenement = " +
           QString::number(results.base->GetIdEvenement());
}

// On line by its first start: nobody may have finished yet.
int LastRunBegun(const CSqlTableChrono& results, bool isOnLine)
{
    const int started = isOnLine ? results.base->driver.SelectInt("Select Max(Code_manche)" + OfStarts(results)) : 0;
    int run = results.nbRuns;
    while (run > 1 && run > started && FindStarters(results, run, isOnLine).nbDone == 0) --run;
    return run;
}

// Who started last is out. Another who is missing may have given up long ago.
bool IsUnderWay(const CSqlTableChrono& results, int run, const QList<int>& missing)
{
    const auto stored = results.base->driver.SelectTable(
        "Select Dossard, Heure" + OfStarts(results) + QString(" And Code_manche = %1 Order By Seq").arg(run));
    QHash<int, int> hours; // by bib
    int last = 0;
    for (int row = 0; stored && row < stored->GetNbRows(); ++row)
        hours[stored->GetCell(row, 0).toInt()] = last = stored->GetCellInt(row, 1);
    return last > 0 && std::ranges::any_of(missing, [&](int bib) { return hours.value(bib) == last; });
}

}

int FindRunToTime(const CSqlTableChrono& results, bool isOnLine)
{
    const int run = LastRunBegun(results, isOnLine);
    const auto [nbDone, missing] = FindStarters(results, run, isOnLine);
    if (nbDone == 0 || results.nbRuns == 1) return run;
    if (missing.isEmpty()) return run < results.nbRuns ? run + 1 : 0;
    return isOnLine && IsUnderWay(results, run, missing) ? run : 0;
}

QString DescribeRunToTime(const CSqlTableChrono& results, int run, bool isOnLine)
{
    if (run < 1) run = LastRunBegun(results, isOnLine);
    const auto [nbDone, missing] = FindStarters(results, run, isOnLine);
    return QString(nbDone > 1 ? "Manche %1 : %2 bateaux sur %3 ont %4" : "Manche %1 : %2 bateau sur %3 a %4")
        .arg(run)
        .arg(nbDone)
        .arg(nbDone + missing.size())
        .arg(isOnLine ? "un temps" : "un résultat complet");
}
