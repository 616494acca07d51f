#include "timing/run/TimingModes.h"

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

std::optional<Channel> TimingModes::GetTwin(Channel channel) const
{
    if (!IsInter(channel) || !IsParallel()) return {};
    return channel == Channel::Inter1 && IsOn(Mode::ParallelTotal) ? Channel::Start : Channel::Finish;
}

// A twin stands just before its row, in the same group; a duplicate never had one.
std::optional<Channel> TimingModes::GetTwin(const Sequence& row) const
{
    if (row.seq % seqStep == 0 || row.provenance == Provenance::Duplicate) return {};
    return GetTwin(row.channel);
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
    return channel == Channel::Finish && IsOn(Mode::MultiFinish) ? title + " Multi-dossards" : title;
}
