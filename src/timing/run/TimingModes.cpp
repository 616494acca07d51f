#include "timing/run/TimingModes.h"
#include "timing/impulses/BackupFile.h"
#include <algorithm>

TimingModes::TimingModes()
{
    Set(Mode::AutoStart, true);
    Set(Mode::AutoFinish, true);
}

void TimingModes::Set(Mode mode, bool isOn)
{
    if (mode == Mode::InterTimes || mode == Mode::ParallelSimple || mode == Mode::ParallelTotal) {
        on[size_t(Mode::ParallelSimple)] = on[size_t(Mode::ParallelTotal)] = false;
        on[size_t(Mode::InterTimes)] = isOn;
    }
    on[size_t(mode)] = isOn;
    if (IsOn(Mode::AutoFinish)) on[size_t(Mode::MultiFinish)] = false;
}

bool TimingModes::ChangesLanes(Mode mode, bool isOn) const
{
    TimingModes changed = *this;
    changed.Set(mode, isOn);
    return std::ranges::any_of(allChannels, [&](Channel each) { return changed.GetTwin(each) != GetTwin(each); });
}

std::optional<Channel> TimingModes::GetTwin(Channel channel) const
{
    if (!IsInter(channel) || !IsParallel()) return {};
    return channel == Channel::Inter1 && IsOn(Mode::ParallelTotal) ? Channel::Start : Channel::Finish;
}

bool TimingModes::Times(Channel channel, Channel timed) const { return channel == timed || GetTwin(channel) == timed; }

bool TimingModes::IsShown(Channel channel) const
{
    return IsInter(channel) ? IsOn(Mode::InterTimes) : GetShown(channel) == channel;
}

// After a common start the finish is that of the right lane, into which its contact is wired.
Channel TimingModes::GetShown(Channel channel) const
{
    return channel == Channel::Finish && IsOn(Mode::ParallelSimple) ? Channel::Inter2 : channel;
}

QString TimingModes::GetTitle(Channel channel) const
{
    static constexpr PerChannel<const char*> ofLanes{
        {"Départ Gauche", "Arrivée Gauche", "Départ Droit", "Arrivée Droite"}};
    if (IsOn(Mode::ParallelTotal)) return ofLanes[channel];
    if (IsOn(Mode::ParallelSimple) && IsInter(channel))
        return ofLanes[channel == Channel::Inter1 ? Channel::Finish : channel];

    const QString title = channelNames[channel].title;
    if (IsInter(channel)) return title;
    if (IsOn(channel == Channel::Start ? Mode::AutoStart : Mode::AutoFinish)) return title + " (Auto)";
    return HoldsList(channel) ? title + " Multi-dossards" : title;
}

// ---- Their names

static constexpr std::pair<Mode, const char*> lanes[] = {
    {Mode::ParallelSimple, "Simple"}, {Mode::ParallelTotal, "Totale"}};

// The names of modes that are not as at first.
static constexpr std::pair<Mode, const char*> changes[] = {{Mode::AutoStart, "Départs tapés"},
    {Mode::AutoFinish, "Arrivées tapées"},
    {Mode::MultiFinish, "Multi-dossards"},
    {Mode::Relay, "Relais"},
    {Mode::DuplicateLastStart, "Duplication du dernier départ"},
    {Mode::DuplicateLastFinish, "Duplication de la dernière arrivée"},
    {Mode::InterTimes, "Inter"}};

ModeNames TimingModes::GetNames() const
{
    const TimingModes first;
    ModeNames names;
    for (const auto& [mode, name] : lanes)
        if (IsOn(mode)) names.lanes = name;
    for (const auto& [mode, name] : changes)
        if (IsOn(mode) != first.IsOn(mode)) names.changes << name;
    return names;
}

void TimingModes::Take(const ModeNames& names)
{
    const TimingModes first;
    for (const auto& [mode, name] : changes)
        if (names.changes.contains(name)) Set(mode, !first.IsOn(mode));
    for (const auto& [mode, name] : lanes)
        if (names.lanes == name) Set(mode, true);
}
