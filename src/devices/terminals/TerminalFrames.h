#pragma once
#include <optional>
#include <QString>
#include <vector>

/// The lines that pass between the timing computer and the judges' penalty terminals, one terminal a sector of the
/// course. Each ends with a carriage return; none has a checksum.

// ---- From a terminal

struct TerminalPenalty {
    int gate;
    int boat; // of a team, from 1; 0 in other races
    int seconds;
    bool operator==(const TerminalPenalty&) const = default;
};

/// "B,C,57,2,1" or "P,A,12,3=2/7=5,1,4"; for teams "P,B,5,4=0:2:5,2,1".
struct TerminalReport {
    int sector = 0;             // from 0
    int counters[2]{};          // the terminal's own
    std::optional<int> battery; // in percent, negative when it does not know; without one, penalties follow

    int bib = 0;
    std::vector<TerminalPenalty> penalties;
    enum { Whole, ItemsSkipped, BrokenOff } list = Whole; // what could be read of it counts in any case
};

std::optional<TerminalReport> ReadTerminalLine(const QString& line, bool isTeamMode);

// ---- To the terminals

QByteArray PollFrame(int sector, int lastBib);

struct TerminalBoat {
    QString bib, name, category;
    std::optional<int> startRank{};
};

/// A list goes out frame by frame: the terminals acknowledge nothing, and need time for each.
struct ListFrame {
    QByteArray bytes;
    int pause;          // in milliseconds, after it
    QString progress{}; // for the operator; empty: as before
};

std::vector<ListFrame> StartListFrames(int run, std::vector<TerminalBoat> boats, int pause);
std::vector<ListFrame> StartRankFrames(int run, std::vector<TerminalBoat> boats, int pause); // of rank 1 and more
