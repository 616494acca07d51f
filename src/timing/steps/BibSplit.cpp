#include "timing/steps/BibSplit.h"
#include "core/Number.h"
#include "data/values/SqlText.h"
#include "results/RunWriters.h"
#include "timing/impulses/NetTime.h"
#include "timing/steps/Proposals.h"

BibSplit::BibSplit(TimedRun& run, Channel channel, QString text)
    : run(run),
      channel(channel),
      bib(std::move(text)),
      point(channel == Channel::Inter1 ? 1 : 2),
      row(run.results.FindRow(bib))
{
    start = run.LinkedTo(Channel::Start, bib).value_or(Sequence()).time;
    passage = run.LinkedTo(channel, bib).value_or(Sequence()).time;
    time = start < 0 ? start : SplitTime(start, passage, run.results.GetPrecision());
}

bool BibSplit::Store(int code, int value) const
{
    if (row < 0) return true;
    const BoatRun known = GetBoatRun(run.results.All(), row, run.number);
    return UpdateInterTime(run.base.driver, FollowBoat(run.base.driver, known, LeadingInt(bib)), code, value);
}

int BibSplit::ReadCategoryRank() const
{
    return 1 +
           run.base.driver.SelectInt(
               QString("Select Count(*) From Resultat_Inter a, Resultat b Where a.Code_evenement = b.Code_evenement "
                       "And a.Code_coureur = b.Code_coureur And a.Code_evenement = %1 And a.Code_manche = %2 "
                       "And a.Code_inter = %3 And a.Tps_chrono > 0 And a.Tps_chrono < %4 And b.Code_categorie = ")
                   .arg(run.competition)
                   .arg(run.number)
                   .arg(point)
                   .arg(time) +
               SqlText(run.results.All().GetCell(row, "Code_categorie")));
}

bool BibSplit::Store()
{
    if (!Store(point, time)) return false;
    if (time <= 0) return !run.HasCumuls() || Store(CumulCode(point), ChronoNone);
    rank = run.base.GetInterRank(run.competition, run.number, point, time);
    if (row >= 0) categoryRank = ReadCategoryRank();
    if (!HasCumul()) return true;

    constexpr int unranked = 9999;
    const int first = run.results.GetInt(row, "Tps", 1);
    cumul = first > 0 ? Saturated(qint64(first) + time) : first;
    cumulRank = first > 0 ? run.base.GetInterRank(run.competition, run.number, CumulCode(point), cumul) : unranked;
    return first <= 0 || Store(CumulCode(point), cumul);
}

void BibSplit::Rank() const
{
    if (row < 0) return;
    run.results.SetNumber(LeadingInt(bib), QString("Tps_inter%1").arg(point), time);
    if (run.HasCumuls()) run.results.SetNumber(LeadingInt(bib), QString("Tps_cumul%1").arg(point), cumul);
}

void BibSplit::List() const
{
    const auto add = [&](int value, int place) {
        if (value > 0) run.finished.Add({channel, bib, run.GetName(bib), start, passage, value, place});
    };
    if (passage != 0) LeavePoint(run, channel, bib);
    run.finished.Remove(channel, bib);
    add(time, rank);
    if (run.HasCumuls()) add(cumul, cumulRank);
}

void BibSplit::Announce() const
{
    if (time <= 0) return;
    run.boards.OnInter(point, bib, time, rank, categoryRank);
    if (IsOuvreur(bib)) return;
    const int number = LeadingInt(bib);
    const char code = point == 1 ? 'I' : 'J';
    run.out.Send({run.number, code, number, time, point == 1 ? categoryRank << 16 | (rank & 0xffff) : 0},
        QString("Reseau : Envoi %1 %2 %3").arg(code).arg(number).arg(time));
    if (HasCumul() && run.settings.addsFirstRun) run.out.Send({run.number, point == 1 ? 'c' : 'C', number, cumul});
}
