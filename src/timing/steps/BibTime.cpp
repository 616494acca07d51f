#include "timing/steps/BibTime.h"
#include "core/Number.h"
#include "results/RunWriters.h"
#include "timing/impulses/NetTime.h"
#include "timing/steps/Proposals.h"

BibTime::BibTime(TimedRun& run, QString text) : bib(std::move(text)), run(run)
{
    if (run.modes.IsOn(Mode::Relay)) return; // its sequences are those of a team's members
    start = run.Sequences(Channel::Start).LinkedTo(bib);
    finish = run.Sequences(Channel::Finish).LinkedTo(bib);
    time = RunResult(StartTime(), FinishTime(), run.results.GetPrecision());
}

bool BibTime::Store()
{
    if (IsOuvreur(bib)) return run.ouvreurs.StoreTime(run.number, bib, time);
    boat = run.results.FindOrRegister(LeadingInt(bib));
    const BoatRun key = FollowBoat(run.base.driver, {run.competition, boat.code, run.number}, boat.bib);
    return UpdateRunTime(run.base.driver, key, time);
}

QString BibTime::TimeText() const { return FormatChrono(time, run.results.All().GetTimeFormat()); }

void BibTime::BackUp() const
{
    if (time != ChronoNone) run.out.backup.AddNetTime(run.number, TimeText(), bib);
}

void BibTime::Rank()
{
    if (IsOuvreur(bib)) run.ouvreurs.SetTime(run.number, bib, time);
    else row = run.results.SetTime(boat, run.number, time);
}

FinishList::Line BibTime::GetLine() const
{
    FinishList::Line line{Channel::Finish, bib, run.GetName(bib), StartTime(), FinishTime(), time};
    if (row < 0) return line;
    const CSqlTableChrono& results = run.results.All();
    line.rank = run.results.GetInt(row, "Clt", run.number);
    line.total = results.GetCellInt(row, "Tps");
    line.totalRank = results.GetCellInt(row, "Clt");
    line.medal = results.GetCell(row, "Medaille");
    return line;
}

void BibTime::List() const
{
    const int started = StartTime(), finished = FinishTime();
    if (started != 0 || EndsRun(finished)) LeaveRemaining(run, bib);
    else if (finished == 0) ReturnToRemaining(run, bib);

    if (started > 0 && finished == 0) EnterCourse(run, *start);
    else LeaveCourse(run, bib);

    run.finished.Remove(Channel::Finish, bib);
    if (EndsRun(finished)) run.finished.Add({Channel::Finish, bib, run.GetName(bib), started, finished, time});
    else if (started > 0 && finished > 0) run.finished.Add(GetLine());
}

void BibTime::Announce() const
{
    if (time == ChronoNone) return;
    const FinishList::Line line = GetLine();
    const int number = LeadingInt(bib), nbRuns = run.results.All().nbRuns;
    run.out.SendLogged({run.number, 'A', number, time, line.rank});
    if (nbRuns > 1 && run.number == nbRuns) run.out.SendLogged({-1, '*', number, line.total, line.totalRank});
    run.boards.OnFinish(bib, time);
    run.out.PrintNetTime(TimeText(), bib);
}
