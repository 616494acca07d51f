#include "timing/steps/Rounds.h"
#include "core/Number.h"
#include "devices/link/InfoTrameTCPIP.h"
#include "results/KnockOut.h"

QSet<QString> FindBeaten(const TimedRun& run)
{
    const std::vector<bool> beaten = FindBeaten(run.results.All(), run.number);
    QSet<QString> bibs;
    for (size_t row = 0; row < beaten.size(); ++row)
        if (beaten[row]) bibs << run.results.GetBib(int(row));
    return bibs;
}

void TellLane(TimedRun& run, const Sequence& start)
{
    if (run.modes.IsOn(Mode::KnockOut) && IsInter(start.channel) && start.Timed() == Channel::Start)
        run.out.Send({run.number, LateFrame::Left, LeadingInt(start.bib), start.time});
}

// ---- The race

static int GetLastRun(const TimedRun& run, const QString& table, const QString& condition = {})
{
    return run.base.driver.SelectInt(
        QString("Select Max(Code_manche) From %1 Where Code_evenement = %2").arg(table).arg(run.competition) +
        condition);
}

bool FitNbRuns(TimedRun& run, int round)
{
    const int before = run.base.nbRuns;
    if (!run.modes.IsOn(Mode::KnockOut)) return run.nbGivenRuns = before, true; // a desk may have changed it
    const int used = std::max(
        GetLastRun(run, "Resultat_Chrono"), GetLastRun(run, "Resultat_Manche", " And Coalesce(Tps_chrono, 0) != 0"));
    const int needed = std::max({round, run.nbGivenRuns, std::min(used, before)});
    return needed == before || run.base.driver.Execute(QString("Update Epreuve Set Nombre_de_manche = %1 Where Id = %2")
                                       .arg(needed)
                                       .arg(run.base.GetIdEpreuve()));
}
