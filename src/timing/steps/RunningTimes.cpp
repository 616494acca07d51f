#include "timing/steps/RunningTimes.h"
#include "core/Number.h"
#include "timing/impulses/NetTime.h"

static void Announce(TimedRun& run, const QString& bib, int time)
{
    if (time <= 0 || std::exchange(run.lastRunningTime, time) == time || !run.settings.showsRunningTime) return;
    if (!IsOuvreur(bib)) {
        const int first = run.results.GetInt(run.results.FindRow(bib), "Tps", 1);
        if (run.settings.addsFirstRun && run.number > 1 && first > 0) time = Saturated(qint64(time) + first);
        run.out.Send({run.number, 'T', LeadingInt(bib), time});
    }
    run.boards.OnRace(bib, time);
}

void UpdateRunningTimes(TimedRun& run)
{
    OnCourseList& boats = run.onCourse;
    if (boats.GetNbRows() == 0) return run.boards.OnEmptyCourse();
    const int now = run.clock.Now(), precision = run.settings.runningTimeInSeconds ? 1000 : 100;
    const int start = boats.GetColumnIndex("Depart"), time = boats.GetColumnIndex("Temps");
    for (int row = 0; row < std::min(boats.GetNbRows(), 10); ++row)
        boats.SetCellInt(row, time, NetTime(boats.GetCellInt(row, start), now, precision));
    run.listener.RunningTimesChanged();
    Announce(run, boats.GetBib(0), boats.GetCellInt(0, time));
}
