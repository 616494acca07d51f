#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace tyx {

/// A linear barcode, for any size and device. Along it, lengths are modules; across it, half heights of its text.
struct Bars {
    struct Band {
        std::uint8_t top = 0, bottom = 0; // left free for texts
        std::uint8_t from = 0, to = 10;   // tenths of what remains: postal codes speak by the height of their bars
    };
    struct Bar {
        std::int64_t start, width;
        Band band;
    };
    struct Line {
        bool isBelow;
        int inset; // from that edge
    };
    struct Text {
        std::string characters;
        Line line;
        std::int64_t start = 0, width = 0; // it stands in the middle of these modules,
        bool isSpread = false;             // or each character in the middle of its share of them,
        std::span<const int> centres{};    // or each at a module of its own
    };

    std::vector<Bar> bars;
    std::vector<Text> texts;
    std::int64_t modules = 0; // with the margins that some symbologies count
};

}
