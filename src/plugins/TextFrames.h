#pragma once
#include "plugins/Driver.h"
#include <optional>
#include <span>

/// What the drivers of timing devices share: frames of fixed width that end with a checksum and a CR.

/// One field of a frame; a layout lists them in their order. The checksum is "*" and two capital hexadecimal digits: the
/// sum of the bytes before it.
struct FrameField {
    enum Meaning { Kind, Bib, Channel, Time, Digit, Blank, Checksum } meaning;
    std::size_t width;
};

struct FrameValues {
    std::string_view kind;
    std::optional<int> bib; // -1 for "0000"; nothing when it is no number, which not every kind minds
    int channel = 0, time = 0, digit = 0;
};

struct FrameFormat {
    std::span<const FrameField> layout;
    std::optional<TimingRecord> (*recordOf)(const FrameValues&); // nothing: the frame is bad
    std::optional<TimingRecord> whenBad;
};

/// Finds the program's functions; answers 1 when it has them.
int BindProgram();

/// Hands the program the record and then the text of each frame that is complete now; answers how many there were.
int ReadFrames(const FrameFormat& format, std::string_view received, char* carry, TimingHost* host);
