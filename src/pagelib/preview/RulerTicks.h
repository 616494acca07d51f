#pragma once
#include <vector>

/// Where a ruler has its labels and ticks, and the grid its lines. Places are pixels from the edge of the page.
namespace tyx {

struct RulerScale {
    bool isVertical = false;
    bool inInches = false;
    double zoomedDpi = 96;
    int digitWidth = 6; // of the labels, which must not run into each other
};

struct RulerTick {
    enum Kind {
        Label,
        Minor,
        Middle, // among minor ones
        Lone,   // the only one between two labels
    };
    Kind kind;
    int at;
    int label; // its own, or the one before it: centimetres or inches

    bool operator==(const RulerTick&) const = default;
};

/// From the last label at or before `from` until `to`, in order.
std::vector<RulerTick> RulerTicks(const RulerScale& scale, int from, int to);
std::vector<RulerTick> GridLines(const RulerScale& scale, int from, int to); // the same labels, with fewer between

}
