#include "timing/steps/Proposals.h"
#include <QRegularExpression>

using enum Channel;

bool TakeOutOfBox(TimedRun& run, Channel channel, const QString& bib)
{
    if (NormalBib(run.BibText(channel)) != bib) return false;
    run.BibText(channel).clear();
    return true;
}

// ---- Who is next

static QString NextToStart(TimedRun& run)
{
    for (int row = 0; row < run.remaining.GetNbRows(); ++row)
        if (const QString bib = run.remaining.GetBib(row); !run.pending.Holds(Start, bib)) return bib;
    return {};
}

static QString NextToPass(TimedRun& run, Channel channel)
{
    const auto isExpected = [&](const QString& bib) {
        return !bib.isEmpty() && !run.pending.Holds(Finish, bib) && !run.pending.Holds(channel, bib) &&
               !(IsInter(channel) && run.Sequences(channel).LinkedTo(bib));
    };
    for (int row = 0; row < run.onCourse.GetNbRows(); ++row)
        if (const QString bib = run.onCourse.GetBib(row); isExpected(bib)) return bib;
    for (const Impulse& impulse : run.pending.all)
        if (const Sequence& row = impulse.row;
            row.channel == Start && row.time > 0 && isExpected(row.bib) && !run.LinkedTo(Finish, row.bib))
            return row.bib;
    return {};
}

static void ProposeStartBib(TimedRun& run)
{
    if (run.channels[Start].light == Light::WithoutBib) return;
    run.BibText(Start) = run.modes.IsOn(Mode::AutoStart) ? NextToStart(run) : QString();
}

void ProposeBib(TimedRun& run, Channel channel)
{
    if (run.channels[channel].light == Light::WithoutBib || run.modes.IsParallel()) return;
    if (!run.modes.IsShown(channel) || !run.BibText(channel).trimmed().isEmpty()) return;
    run.BibText(channel) = run.modes.IsOn(Mode::AutoFinish) ? NextToPass(run, channel) : QString();
}

static void ProposeInterBibs(TimedRun& run)
{
    for (Channel channel : {Inter1, Inter2}) ProposeBib(run, channel);
}

void FillEmptyBoxes(TimedRun& run)
{
    if (run.BibText(Start).trimmed().isEmpty()) ProposeStartBib(run);
    ProposeBib(run, Finish);
    ProposeInterBibs(run);
}

// What was mistyped is no boat that could start, be it "777" or "0".
static bool IsEntered(const TimedRun& run, const QString& bib)
{
    if (IsOuvreur(bib)) return !run.ouvreurs.GetName(bib).trimmed().isEmpty();
    const int row = run.results.FindRow(bib);
    return row >= 0 && run.remaining.Expects(row);
}

void ReturnToRemaining(TimedRun& run, const QString& bib)
{
    if (run.remaining.Find(bib) >= 0 || !IsEntered(run, bib)) return;
    run.remaining.PutBack(bib, run.results.FindRow(bib));
    if (run.BibText(Start).trimmed().isEmpty()) ProposeStartBib(run);
}

void EnterCourse(TimedRun& run, const Sequence& start)
{
    run.onCourse.Put(start, run.GetName(start.bib));
    ProposeBib(run, Finish);
    ProposeInterBibs(run);
}

void LeaveRemaining(TimedRun& run, const QString& bib)
{
    if (run.remaining.Remove(bib) && TakeOutOfBox(run, Start, bib)) ProposeStartBib(run);
}

void LeaveCourse(TimedRun& run, const QString& bib)
{
    if (!run.onCourse.Remove(bib)) return;
    for (Channel channel : {Finish, Inter1, Inter2}) TakeOutOfBox(run, channel, bib); // also of a point that it missed
    ProposeBib(run, Finish);
    ProposeInterBibs(run);
}

void LeavePoint(TimedRun& run, Channel channel, const QString& bib)
{
    if (TakeOutOfBox(run, channel, bib)) ProposeBib(run, channel);
}

void ClearHiddenBoxes(TimedRun& run)
{
    for (Channel channel : allChannels)
        if (!run.modes.IsShown(channel)) run.BibText(channel).clear();
}

void DropProposals(TimedRun& run)
{
    for (Channel channel : {Finish, Inter1, Inter2}) TakeOutOfBox(run, channel, NextToPass(run, channel));
}

QString FindBegunBib(TimedRun& run, Channel channel, const QString& text)
{
    const RaceList& expected = channel == Start ? static_cast<const RaceList&>(run.remaining) : run.onCourse;
    QString begun;
    for (int row = 0; row < expected.GetNbRows(); ++row) {
        const QString bib = expected.GetBib(row);
        if (bib == text) return {};
        if (begun.isEmpty() && bib.startsWith(text)) begun = bib;
    }
    return begun;
}

// ---- Taking a bib

BibsOfFinish SplitBibs(const QString& text)
{
    static const QRegularExpression separator("[?,.;/:]");
    const QString list = text.trimmed();
    const qsizetype at = list.indexOf(separator);
    if (at < 0) return {NormalBib(list), {}};
    return {NormalBib(list.left(at)), list.mid(at + 1).trimmed()};
}

static QString ReadBox(TimedRun& run, Channel channel)
{
    if (channel != Finish || !run.modes.IsOn(Mode::MultiFinish)) {
        const QString bib = NormalBib(run.BibText(channel)), begun = FindBegunBib(run, channel, bib);
        if (!bib.isEmpty() && !begun.isEmpty())
            run.listener.Log(QString("Dossard %1 pris comme il est tapé, alors que %2 est attendu").arg(bib, begun));
        return bib;
    }
    const auto [first, rest] = SplitBibs(run.BibText(Finish));
    run.BibText(Finish) = rest;
    return first;
}

static void ProposeAfter(TimedRun& run, const Sequence& row)
{
    if (row.channel == Finish && run.modes.IsOn(Mode::MultiFinish)) return;
    TakeOutOfBox(run, row.channel, row.bib);
    if (row.channel == Start) FillEmptyBoxes(run);
    else ProposeBib(run, row.channel);
}

// In a parallel race a bib goes from the start of its lane to the finish of that lane.
static void PassAlongLane(TimedRun& run, const Sequence& row)
{
    if (IsInter(row.channel)) run.BibText(row.channel).clear();
    if (!run.modes.IsOn(Mode::ParallelTotal) || (row.channel != Start && row.channel != Inter1)) return;
    run.BibText(row.channel).clear();
    run.BibText(row.channel == Start ? Finish : Inter2) = row.bib;
}

void TakeBib(TimedRun& run, Impulse& impulse)
{
    if (std::exchange(impulse.hasTakenBib, true)) return;
    Sequence& row = impulse.row;
    if (row.bib.isEmpty()) row.bib = ReadBox(run, row.channel);
    const bool isStatus = row.time < 0; // it would say nothing without its bib
    if (run.channels[row.channel].light == Light::WithoutBib && !isStatus) row.bib.clear();
    ProposeAfter(run, row);
    if (run.modes.IsParallel()) PassAlongLane(run, row);
}
