#include "timing/steps/BibSplit.h"
#include "core/Number.h"
#include "timing/impulses/NetTime.h"
#include "timing/steps/Proposals.h"
#include <algorithm>

// ---- Ranks

SplitRanks::SplitRanks(const TimedRun& run)
{
    CSqlDriver& driver = run.base.driver;
    CSqlRecord split;
    const CSqlField &code = split.AddField({CSqlLong(), "Code"}), &time = split.AddField({CSqlLong(), "Time"}),
                    &category = split.AddField({CSqlString(), "Category"});
    const int cursor = driver.OpenCursor(
        QString(
            "Select i.Code_inter, i.Tps_chrono, r.Code_categorie From Resultat_Inter i Left Join Resultat r "
            "On r.Code_evenement = i.Code_evenement And r.Code_coureur = i.Code_coureur Where i.Code_evenement = %1 "
            "And i.Code_manche = %2 And i.Tps_chrono > 0 Order By i.Tps_chrono")
            .arg(run.competition)
            .arg(run.number),
        split);
    while (driver.Foreach(cursor)) {
        overall[code->GetLong()].push_back(time->GetLong());
        ofCategory[{code->GetLong(), category.GetString()}].push_back(time->GetLong());
    }
    driver.CloseCursor(cursor);
}

int SplitRanks::Among(const Times& times, int time)
{
    return 1 + int(std::ranges::lower_bound(times, time) - times.begin());
}

// ---- The split of a bib

BibSplit::BibSplit(TimedRun& run, Channel channel, QString text)
    : channel(channel),
      bib(std::move(text)),
      run(run),
      point(channel == Channel::Inter1 ? 1 : 2),
      row(run.results.FindRow(bib))
{
    start = run.LinkedTo(Channel::Start, bib).value_or(Sequence()).time;
    const Sequence passed = run.GetPassage(channel, bib).value_or(Sequence());
    passage = {passed.time, passed.seq};
    before = run.results.All().GetCellInt(row, QString("Tps_inter%1").arg(point));
    time = start < 0 ? start : SplitTime(start, passage.hour, run.results.GetPrecision());
    if (!HasCumul()) return;
    const int first = run.results.GetInt(row, "Tps", 1);
    cumul = first > 0 ? Saturated(qint64(first) + time) : first;
}

void BibSplit::Find(BoatCodes& boats) const
{
    if (row >= 0) boats.insert(LeadingInt(bib), run.results.All().GetCell(row, "Code_coureur"));
}

void BibSplit::Store(RunRows& rows)
{
    if (row < 0) return;
    rows.SetSplit(LeadingInt(bib), point, time);
    if (run.HasCumuls() && (time <= 0 || cumul > 0)) rows.SetSplit(LeadingInt(bib), CumulCode(point), cumul);
}

void BibSplit::FindRanks(const SplitRanks& ranks)
{
    constexpr int unranked = 9999;
    if (time <= 0) return;
    rank = ranks.Overall(point, time);
    if (row >= 0) categoryRank = ranks.InCategory(point, run.results.All().GetCell(row, "Code_categorie"), time);
    if (HasCumul()) cumulRank = cumul > 0 ? ranks.Overall(CumulCode(point), cumul) : unranked;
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
        if (value > 0) run.finished.Add({channel, bib, run.GetName(bib), start, passage.hour, value, passage, place});
    };
    if (passage.hour != 0) TakeOutOfBox(run, channel, bib);
    run.finished.Remove(channel, bib);
    add(time, rank);
    if (run.HasCumuls()) add(cumul, cumulRank);
}

// The boat may have come round once more.
void BibSplit::LogChange() const
{
    const auto text = [&](int split) { return FormatChrono(split, run.results.All().GetTimeFormat()); };
    run.listener.Log(QString("Dossard %1, %2 : %3 au lieu de %4")
            .arg(run.GetShown(bib), channelNames[channel].title, text(time), text(before)));
}

void BibSplit::Announce() const
{
    if (time <= 0) return;
    if (before > 0 && time != before) LogChange();
    run.boards.OnInter(point, bib, time, rank, categoryRank);
    if (IsOuvreur(bib)) return;
    const int number = LeadingInt(bib);
    const char code = point == 1 ? 'I' : 'J';
    run.out.Send({run.number, code, number, time, point == 1 ? categoryRank << 16 | (rank & 0xffff) : 0},
        QString("Reseau : Envoi %1 %2 %3").arg(code).arg(number).arg(time));
    if (HasCumul() && run.settings.addsFirstRun) run.out.Send({run.number, point == 1 ? 'c' : 'C', number, cumul});
}
