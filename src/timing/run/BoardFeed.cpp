#include "timing/run/BoardFeed.h"
#include "core/Number.h"
#include "timing/impulses/Sequence.h"

void BoardFeed::OnList(CSqlTable& onCourse, CSqlTable& finished, CSqlTable& ranking, CSqlTable& all) const
{
    if (boards && boards->HasScripts()) boards->OnList(&onCourse, &finished, &ranking, &all);
}

void BoardFeed::OnRace(const QString& bib, int time)
{
    if (!boards) return;
    showsCourse = true;
    if (boards->HasScripts()) boards->OnRace(bib, time);
    else ShowOnCourse(bib, time);
}

void BoardFeed::OnEmptyCourse()
{
    constexpr int nobody = 0; // an opener has -1
    if (!boards || !std::exchange(showsCourse, false)) return;
    if (boards->HasScripts()) boards->OnRace({}, ChronoNone);
    else boards->ShowBibTime(nobody, true, false, -1, {});
}

void BoardFeed::OnInter(int point, const QString& bib, int time, int rank, int categoryRank)
{
    if (!boards) return;
    showsCourse = true;
    if (boards->HasScripts()) boards->OnInter(point, bib, time, IsOuvreur(bib) && point == 1 ? -1 : rank, categoryRank);
    else if (IsOuvreur(bib)) ShowOnCourse(bib, time);
    else boards->ShowBibTime(LeadingInt(bib), true, false, -1, {});
}

void BoardFeed::OnFinish(const QString& bib, int time)
{
    if (!boards || time == ChronoAbsent) return;
    showsCourse = false;
    const QString federation = results.base->GetCodeEntite();
    if (IsOuvreur(bib) && (federation == "FFS" || federation == "FIS")) time = ChronoNone; // these keep it secret
    if (boards->HasScripts()) boards->OnFinish(bib, time);
    else if (IsOuvreur(bib)) ShowOnCourse(bib, time);
    else ShowFinished(LeadingInt(bib), -1);
}

void BoardFeed::ShowFinished(int bib, int time) const
{
    if (boards) boards->ShowBibTime(bib, true, true, time, {});
}

void BoardFeed::ShowOnCourse(const QString& bib, int time) const
{
    boards->ShowBibTime(IsOuvreur(bib) ? -1 : LeadingInt(bib), true, false, time, results.GetTimeFormat());
}
