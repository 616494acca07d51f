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
    const bool hasLanes = run.modes.IsOn(Mode::ParallelTotal); // a boat arrives in the one where it started
    const Channel lane = channel == Finish ? Start : Inter1;
    const auto isExpected = [&](const QString& bib) {
        return !bib.isEmpty() && !run.pending.Holds(Finish, bib) && !run.pending.Holds(channel, bib);
    };
    for (int row = 0; row < run.onCourse.GetNbRows(); ++row)
        if (const QString bib = run.onCourse.GetBib(row); isExpected(bib) &&
                                                          !(IsInter(channel) && run.GetPassage(channel, bib)) &&
                                                          (!hasLanes || run.Sequences(lane).LinkedTo(bib)))
            return bib;
    for (const Impulse& impulse : run.pending.all)
        if (const Sequence& row = impulse.row; row.Timed() == Start && row.time > 0 && isExpected(row.bib) &&
                                               (!hasLanes || row.channel == lane) && !run.LinkedTo(Finish, row.bib))
            return row.bib;
    return {};
}

// In lanes the operator types who starts where, and after a common start who arrives where.
static bool IsTypedOnly(const TimingModes& modes, Channel channel)
{
    if (modes.IsOn(Mode::ParallelTotal)) return modes.Times(channel, Start);
    return modes.IsOn(Mode::ParallelSimple) && channel != Start;
}

static QString FindNext(TimedRun& run, Channel channel)
{
    if (channel == Start) return run.modes.IsOn(Mode::AutoStart) ? NextToStart(run) : QString();
    return run.modes.IsOn(Mode::AutoFinish) || run.modes.IsParallel() ? NextToPass(run, channel) : QString();
}

void ProposeBibs(TimedRun& run)
{
    for (Channel channel : allChannels) {
        ChannelState& state = run.channels[channel];
        const bool isFree = state.bibText.trimmed().isEmpty() || state.bibText == state.proposedBib;
        if (!run.modes.IsShown(channel)) state.bibText.clear(); // nobody would see whose time an impulse becomes
        else if (isFree && state.light != Light::WithoutBib && !IsTypedOnly(run.modes, channel))
            state.bibText = state.proposedBib = FindNext(run, channel);
    }
}

// ---- The lists

// What was mistyped is no boat that could start, be it "777" or "0".
static bool IsEntered(const TimedRun& run, const QString& bib)
{
    if (IsOuvreur(bib)) return !run.ouvreurs.GetName(bib).trimmed().isEmpty();
    const int row = run.results.FindRow(bib);
    return row >= 0 && run.remaining.Expects(row);
}

void ReturnToRemaining(TimedRun& run, const QString& bib)
{
    if (run.remaining.Find(bib) < 0 && IsEntered(run, bib)) run.remaining.PutBack(bib, run.results.FindRow(bib));
}

void LeaveRemaining(TimedRun& run, const QString& bib)
{
    if (!run.remaining.Remove(bib)) return;
    for (Channel channel : allChannels)
        if (run.modes.Times(channel, Start)) TakeOutOfBox(run, channel, bib);
}

void LeaveCourse(TimedRun& run, const QString& bib)
{
    if (!run.onCourse.Remove(bib)) return;
    for (Channel channel : {Finish, Inter1, Inter2}) TakeOutOfBox(run, channel, bib); // also of a point that it missed
}

QString FindBegunBib(TimedRun& run, Channel channel, const QString& text)
{
    const RaceList& expected =
        run.modes.Times(channel, Start) ? static_cast<const RaceList&>(run.remaining) : run.onCourse;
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

void TakeBib(TimedRun& run, Impulse& impulse)
{
    if (std::exchange(impulse.hasTakenBib, true)) return;
    Sequence& row = impulse.row;
    if (row.bib.isEmpty()) row.bib = ReadBox(run, row.channel);
    const bool isStatus = row.time < 0; // it would say nothing without its bib
    if (run.channels[row.channel].light == Light::WithoutBib && !isStatus) row.bib.clear();
    TakeOutOfBox(run, row.channel, row.bib);
    ProposeBibs(run);
}
