#include "timing/run/TimedRun.h"
#include "core/Number.h"
#include "data/OpenDatabase.h"
#include "results/TimedBibs.h"
#include "timing/impulses/Limits.h"
#include "timing/impulses/NetTime.h"
#include "timing/run/KeptModes.h"
#include <QScopedValueRollback>

static PerChannel<ChannelState> MakeChannels(int competition, Light light)
{
    const auto make = [&](Channel channel) {
        return ChannelState{{channel, competition}, light, channel == Channel::Start ? bounceAtStart : bounce};
    };
    return {{make(Channel::Start), make(Channel::Finish), make(Channel::Inter1), make(Channel::Inter2)}};
}

TimedRun::TimedRun(const CBase& race, const TimingSettings& settings, TimingListener& listener, Clock hour)
    : settings(settings),
      listener(listener),
      base(race),
      computer([this, hour = std::move(hour)] { return hour().addMSecs(-hourSet); }),
      clock(computer, settings.impulseMode),
      channels(MakeChannels(competition, settings.light)),
      words(base.driver, competition, computer)
{
    modes.Set(Mode::Beep, settings.beeps);
}

qint64 TimedRun::GetHour(int time) const { return words.Before(TimeBetween(time, clock.Now())); }

QString TimedRun::GetName(const QString& bib) const
{
    if (IsOuvreur(bib)) return ouvreurs.GetName(bib);
    const int row = results.FindRow(bib);
    return row < 0 ? QString() : results.All().GetCell(row, "Bateau");
}

QString TimedRun::GetShown(const QString& bib) const
{
    if (IsBib(bib)) return bib;
    const QString name = GetName(bib);
    return name.isEmpty() ? ShownBib(LeadingInt(bib)) : name;
}

void TimedRun::TellRefusal()
{
    if (base.driver.GetTransactionLevel() > 0) return; // no failure: a long operation of this program has it
    if (base.driver.GetEngine().WasDeadlock()) return; // nor is this one: the next attempt passes
    out.TellOnce(toldRefusal,
        "La base de données refuse d'écrire !\nLes impulsions et les corrections attendent, et seront enregistrées "
        "dès que possible.\n\n" +
            DescribeRefusal(base.driver));
}

void TimedRun::Store(WaitingWork::Write write)
{
    work.Store([this, write = std::move(write), asked = words.Now()] {
        const QScopedValueRollback late(lateness, words.IsPast(asked) ? words.GetAge(asked) : 0);
        if (write()) return true;
        TellRefusal();
        return false;
    });
}

void TimedRun::CompleteBackup()
{
    out.backup.modes = modes.GetNames();
    const std::vector<Sequence> rows = GetAll();
    if (rows.empty() || !(std::exchange(out.hasNewBackup, false) || out.backup.Lacks(rows.back()))) return;
    out.backup.Complete(number, rows, entries);
    out.SyncBackup();
}

void TimedRun::EndStep()
{
    if (!isOpen) return;
    if (out.hasNewBackup) CompleteBackup();
    if (toldRefusal && !willTryPending && work.GetNbRefused() == 0) {
        listener.Log("La base de données écrit de nouveau.");
        toldRefusal = false;
    }
    toldDanger &= !pending.AreAtLeast(Impulse::InFile);
    KeepModes(*this);
    out.backup.modes = modes.GetNames();
    results.Sort();
    if (boards.boards) boards.boards->UpdateRanking();
    listener.Changed();
    for (Channel channel : allChannels)
        if (const auto shown = std::exchange(toShow[channel], {}))
            listener.ShowRow(channel, Sequences(channel).FindSeq(shown->seq), shown->awaitsBib);
}

// ---- The sequences of all lanes

std::vector<Sequence> TimedRun::GetAll(Channel timed) const
{
    std::vector<Sequence> all;
    for (Channel channel : allChannels)
        if (modes.Times(channel, timed))
            std::ranges::copy_if(channels[channel].sequences.GetAll(),
                std::back_inserter(all),
                [&](const Sequence& row) { return row.Timed() == timed; });
    std::ranges::sort(all, {}, &Sequence::seq);
    return all;
}

std::vector<Sequence> TimedRun::GetAll() const
{
    std::vector<Sequence> all;
    for (const ChannelState& channel : channels) std::ranges::copy(channel.sequences.GetAll(), std::back_inserter(all));
    std::ranges::sort(all, {}, &Sequence::seq);
    return all;
}

std::optional<Sequence> TimedRun::LinkedTo(Channel timed, const QString& bib) const
{
    std::optional<Sequence> last;
    for (const ChannelState& channel : channels)
        if (const auto row = channel.sequences.LinkedTo(bib);
            row && row->Timed() == timed && (!last || last->seq < row->seq))
            last = row;
    return last;
}

// A boat that starts again begins anew. Its former passages keep the bib until the next ones take it, and count again
// when that start proves to be another boat's.
std::optional<Sequence> TimedRun::GetPassage(Channel timed, const QString& bib) const
{
    const auto start = LinkedTo(Channel::Start, bib), passage = LinkedTo(timed, bib);
    const bool isFormer = start && passage && start->time > 0 && start->seq > passage->seq &&
                          (passage->Hour() == 0 || TimeBetween(passage->Hour(), start->time) > 0);
    return isFormer ? std::nullopt : passage;
}

// Whose an impulse is that stands here, its row says.
std::optional<Sequence> TimedRun::GetPeerStart(const QString& bib) const
{
    const int hour = IsOuvreur(bib) ? 0 : words.Find(bib.toInt(), LastWords::Left).value;
    const auto hasIt = [=](const ChannelState& channel) {
        std::vector<Sequence> rows = channel.sequences.WithTime(hour);
        if (const auto moved = channel.sequences.SentAt(hour)) rows.push_back(*moved);
        return std::ranges::find(rows, Channel::Start, &Sequence::Timed) != rows.end();
    };
    if (hour <= 0 || std::ranges::any_of(channels, hasIt)) return {};
    return Sequence{Channel::Start, hour, Provenance::Peer, bib, -1, 0, number};
}

// At a computer that was replaced since, a told time is all that is left of a start.
std::optional<Sequence> TimedRun::GetPeerAttempt(const Sequence& next) const
{
    const PeerTime ofPeer = peerTimes.value(next.bib);
    const auto start = GetPeerStart(next.bib);
    if (start || next.IsOfPeer() || ofPeer.time <= 0 || ofPeer.hour <= ofPeer.time) return start;
    return Sequence{Channel::Start, ofPeer.hour - ofPeer.time, Provenance::Peer, next.bib, -1, 0, number};
}

std::optional<Sequence> TimedRun::FindOther(const Sequence& row) const
{
    for (const ChannelState& channel : channels)
        if (const auto other = channel.sequences.FirstWith(row.bib, row.seq); other && other->Timed() == row.Timed())
            return other;
    return {};
}

std::optional<Sequence> TimedRun::WithSeq(int seq) const
{
    for (const ChannelState& channel : channels)
        if (const auto row = channel.sequences.WithSeq(seq)) return row;
    return {};
}
