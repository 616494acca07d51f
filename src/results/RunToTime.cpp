#include "results/RunToTime.h"
#include "results/FinalRun.h"
#include "results/KnockOut.h"

namespace {

/// The boats that start in a run, but for those with a status there.
struct Starters {
    int nbDone = 0, nbMissing = 0;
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
        ++(time == ChronoNone ? starters.nbMissing : starters.nbDone);
    }
    return starters;
}

// On line by its first start: nobody may have finished yet.
int LastRunBegun(const CSqlTableChrono& results, bool isOnLine)
{
    const QString starts = "Select Max(Code_manche) From Resultat_Chrono Where Origine = 'D' And Heure > 0 "
                           "And Dossard > 0 And Code_evenement = %1";
    const int started = isOnLine ? results.base->driver.SelectInt(starts.arg(results.base->GetIdEvenement())) : 0;
    int run = results.nbRuns;
    while (run > 1 && run > started && FindStarters(results, run, isOnLine).nbDone == 0) --run;
    return run;
}

}

int FindRunToTime(const CSqlTableChrono& results, bool isOnLine)
{
    const int run = LastRunBegun(results, isOnLine);
    const auto [nbDone, nbMissing] = FindStarters(results, run, isOnLine);
    if (nbDone == 0 || results.nbRuns == 1) return run;
    return nbMissing == 0 && run < results.nbRuns ? run + 1 : 0;
}

bool HasBoatsToTime(const CSqlTableChrono& results, int run) { return FindStarters(results, run, true).nbMissing > 0; }

bool HasAllResults(const CSqlTableChrono& results, int run)
{
    const auto [nbDone, nbMissing] = FindStarters(results, run, false);
    return nbDone > 0 && nbMissing == 0;
}

int GetLastRunBegun(const CSqlTableChrono& results) { return LastRunBegun(results, true); }

QString DescribeRunToTime(const CSqlTableChrono& results, int run, bool isOnLine)
{
    if (run < 1) run = LastRunBegun(results, isOnLine);
    const auto [nbDone, nbMissing] = FindStarters(results, run, isOnLine);
    return QString(nbDone > 1 ? "Manche %1 : %2 bateaux sur %3 ont %4" : "Manche %1 : %2 bateau sur %3 a %4")
        .arg(run)
        .arg(nbDone)
        .arg(nbDone + nbMissing)
        .arg(isOnLine ? "un temps" : "un résultat complet");
}
