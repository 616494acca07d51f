#include "timing/steps/Change.h"
#include "core/Number.h"
#include <ranges>

bool Change::Commit(TimedRun& run, const Plan& plan, const std::function<void()>& whenSafe)
{
    Change change(run);
    const auto store = [&] {
        plan(change);
        return change.Store();
    };
    if (!TryTransaction(run.base.driver, store)) {
        change.Undo();
        return false;
    }
    change.Secure();
    if (whenSafe) whenSafe();
    change.Publish();
    return true;
}

// ---- The plan

void Change::Put(const Sequence& row)
{
    CSqlTableHeureChrono& table = run.Sequences(row.channel);
    written.push_back({row, table.WithSeq(row.seq)});
    table.Put(row);
}

void Change::Link(const Sequence& row)
{
    if (auto other = run.Sequences(row.channel).FirstWith(row.bib, row.seq)) {
        other->formerBib = std::exchange(other->bib, {});
        if (!IsInter(row.channel) && row.reserve >= 0) other->reserve = row.reserve;
        Put(*other);
    }
    const auto before = run.Sequences(row.channel).WithSeq(row.seq);
    if (before && before->bib == row.bib) return Move(row);
    Put(row);
    if (before) Retime(row.channel, before->bib);
    Retime(row.channel, row.bib);
}

// The abandon or the time that was entered for a boat without a finish does not follow from its start.
static bool HasEntry(TimedRun& run, const QString& bib)
{
    return !run.Sequences(Channel::Finish).LinkedTo(bib) &&
           run.results.GetInt(run.results.FindRow(bib), "Tps_chrono", run.number) != ChronoNone;
}

void Change::Move(const Sequence& row)
{
    Put(row);
    const auto& before = written.back().before;
    const bool hasStarted = row.channel == Channel::Start && row.time > 0 && before && before->time > 0;
    if (hasStarted && HasEntry(run, row.bib)) RetimeSplits(row.bib);
    else Retime(row.channel, row.bib);
}

void Change::Retime(Channel channel, const QString& bib)
{
    if (bib.isEmpty()) return;
    retimed[IsInter(channel) ? channel : Channel::Finish] << bib;
    if (channel == Channel::Start) RetimeSplits(bib);
}

void Change::RetimeSplits(const QString& bib)
{
    for (Channel point : {Channel::Inter1, Channel::Inter2})
        if (run.Sequences(point).LinkedTo(bib)) retimed[point] << bib;
}

void Change::RetimeAll()
{
    for (Channel channel : {Channel::Finish, Channel::Inter1, Channel::Inter2})
        for (const Sequence& row : run.Sequences(channel).GetAll()) Retime(channel, row.bib);
}

void Change::BackUp(const Sequence& row) { backedUp.push_back(row); }

void Change::Report(const Sequence& row)
{
    BackUp(row);
    printed.push_back(row);
}

// ---- Carrying it out

// Each where it was named last, so that boats are listed in the order of their finishes and not of their starts.
static QStringList EachOnce(QStringList bibs)
{
    std::ranges::reverse(bibs);
    bibs.removeDuplicates();
    std::ranges::reverse(bibs);
    return bibs;
}

// "12+13" or "12a" is stored as boat 12, and must not wipe what the rows of "12" itself give: that comes after it.
QStringList Change::GetRetimed(Channel channel) const
{
    QStringList bibs;
    for (const QString& bib : retimed[channel]) {
        bibs << bib;
        const QString boat = QString::number(LeadingInt(bib));
        if (IsOuvreur(bib) || boat == bib) continue;
        if (IsInter(channel) ? run.Sequences(channel).LinkedTo(boat).has_value()
                             : BibTime(run, boat).time != ChronoNone)
            bibs << boat;
    }
    return EachOnce(bibs);
}

bool Change::Store()
{
    for (const Written& each : written)
        if (!run.store.Write(each.row)) return false;
    for (const QString& bib : GetRetimed(Channel::Finish))
        if (!times.emplace_back(run, bib).Store()) return false;
    for (Channel channel : {Channel::Inter1, Channel::Inter2})
        for (const QString& bib : GetRetimed(channel))
            if (!splits.emplace_back(run, channel, bib).Store()) return false;
    return true;
}

void Change::Undo()
{
    for (const auto& [row, before] : written | std::views::reverse)
        if (before) run.Sequences(row.channel).Put(*before);
        else run.Sequences(row.channel).Remove(row.seq);
}

void Change::Secure()
{
    for (const BibTime& time : times) time.BackUp();
    for (const Sequence& row : backedUp) run.out.backup.Add(row);
    run.out.SyncBackup();
}

void Change::Publish()
{
    for (BibTime& time : times) time.Rank();
    for (const BibTime& time : times) time.List();
    for (const BibSplit& split : splits) split.List();
    run.results.Sort();

    for (const BibTime& time : times) time.Announce();
    for (const BibSplit& split : splits) split.Announce();
    for (const Sequence& row : printed) run.out.Print(row);
    for (const auto& [row, before] : written)
        if (!before) run.toShow[row.channel] = {row.seq};
}
