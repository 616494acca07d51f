#pragma once
#include "timing/impulses/Sequence.h"
#include <bitset>
#include <QString>

struct ModeNames;

enum class Mode {
    AutoStart, // the bib boxes propose the next boat
    AutoFinish,
    MultiFinish, // the finish box holds a list: "12,15"
    Relay,
    DuplicateLastStart, // whatever row is selected
    DuplicateLastFinish,
    Beep,
    InterTimes,
    ParallelSimple, // two lanes, one start: the intermediate channels are the two finishes
    ParallelTotal,  // the intermediate channels are the start and the finish of the second lane
    KnockOut        // a round stands in for the run
};

/// What the operator switches on and off. Some modes exclude or bring others.
class TimingModes {
public:
    TimingModes();
    bool IsOn(Mode mode) const { return on[size_t(mode)]; }
    void Set(Mode mode, bool isOn);

    unsigned long GetBits() const { return on.to_ulong(); }
    void SetBits(unsigned long bits) { on = bits; }
    bool operator==(const TimingModes&) const = default;

    bool ChangesLanes(Mode mode, bool isOn) const;
    bool IsParallel() const { return IsOn(Mode::ParallelSimple) || IsOn(Mode::ParallelTotal); }
    std::optional<Channel> GetTwin(Channel channel) const; // the start or finish that an intermediate one stands for
    bool Times(Channel channel, Channel timed) const;      // itself, or a lane of that start or finish
    bool IsShown(Channel channel) const;                   // it has a pane
    bool HoldsList(Channel channel) const { return channel == Channel::Finish && IsOn(Mode::MultiFinish); } // its box
    Channel GetShown(Channel channel) const; // the one that takes its impulses and keys
    QString GetTitle(Channel channel) const;

    ModeNames GetNames() const;
    void Take(const ModeNames& names);

private:
    std::bitset<size_t(Mode::KnockOut) + 1> on;
};
