#include "pagelib/preview/RulerTicks.h"
#include "pagelib/base/Geometry.h"
#include <string>

namespace tyx {

namespace {

/// How an interval between two labels is divided, from a length in pixels on.
constexpr struct Division {
    int leastLength, parts;
} divisions[] = {{20, 10}, {10, 5}, {7, 4}, {3, 2}};

constexpr int gridSparseness = 8;

int PartsOf(int length)
{
    for (const Division& division : divisions)
        if (length >= division.leastLength) return division.parts;
    return 1;
}

int RoomAfter(int label, const RulerScale& scale)
{
    return scale.isVertical ? scale.digitWidth + 7 : int(std::to_string(label).size()) * scale.digitWidth + 5;
}

std::vector<RulerTick> Ticks(const RulerScale& scale, int from, int to, int sparseness)
{
    const double unit = scale.inInches ? unitsPerInch : unitsPerCentimetre;
    const auto placeOf = [&](double label) { return Truncated(label * unit * scale.zoomedDpi / unitsPerInch); };
    std::vector<RulerTick> ticks;
    if (!(scale.zoomedDpi > 0)) return ticks;

    int stride = 1;
    for (int label = 0, next; placeOf(label) < to; label = next) {
        const int at = placeOf(label);
        next = label + stride;
        while (placeOf(next) < Plus(at, RoomAfter(label, scale))) next += stride;
        if (scale.isVertical) stride = next - label;
        if (placeOf(next) <= from) continue;

        ticks.push_back({RulerTick::Label, at, label});
        const int parts = PartsOf((placeOf(next) - at) / sparseness);
        for (int k = 1; k < parts; ++k) {
            const auto kind = parts == 2 ? RulerTick::Lone : 2 * k == parts ? RulerTick::Middle : RulerTick::Minor;
            ticks.push_back({kind, placeOf(label + double(next - label) * k / parts), label});
        }
    }
    return ticks;
}

}

std::vector<RulerTick> RulerTicks(const RulerScale& scale, int from, int to) { return Ticks(scale, from, to, 1); }

std::vector<RulerTick> GridLines(const RulerScale& scale, int from, int to)
{
    return Ticks(scale, from, to, gridSparseness);
}

}
