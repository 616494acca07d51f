#include "pagelib/devices/Gradient.h"

namespace tyx {

namespace {

constexpr int bandCount = 256;
using Bands = std::vector<GradientBand>;

/// The colours from one to another, in fixed point with ten bits of fraction.
struct Ramp {
    Color from, to;

    Color operator[](int step) const
    {
        const auto mix = [&](int (*part)(Color)) {
            return (part(from) * 1024 + (part(to) - part(from)) * 1024 / (bandCount - 1) * step) >> 10;
        };
        return Rgb(mix(RedOf), mix(GreenOf), mix(BlueOf));
    }
};

int Share(int length, int bands) { return MulDiv(length, bands, bandCount); }

Rect AroundCentre(const Rect& area, int halfWidth, int halfHeight)
{
    const int x = Plus(area.left, area.Width() / 2), y = Plus(area.top, area.Height() / 2);
    return Rect{x, y, x, y}.Adjusted(-halfWidth, -halfHeight, halfWidth, halfHeight);
}

Rect WithEdges(const Rect& rect) { return rect.Adjusted(0, 0, 1, 1); }

void AddLinear(Bands& bands, const Rect& area, Ramp ramp, int angle)
{
    if (angle == 900 || angle == 1800) std::swap(ramp.from, ramp.to);
    const bool alongX = angle == 900 || angle == 2700;
    const int length = alongX ? area.Width() : area.Height();
    for (int i = 0; i < bandCount; ++i) {
        const int begin = Share(length, i), end = Share(length, i + 1);
        if (begin >= end) continue;
        const Rect band = alongX ? area.Adjusted(begin, 0, end - length, 0) : area.Adjusted(0, begin, 0, end - length);
        bands.push_back({band, ramp[i]});
    }
}

void AddRectangular(Bands& bands, const Rect& area, Ramp ramp)
{
    bands.push_back({area, ramp.from});
    for (int n = bandCount - 1; n > 0; --n)
        bands.push_back(
            {AroundCentre(area, Share(area.Width() / 2, n), Share(area.Height() / 2, n)), ramp[bandCount - n]});
}

void AddElliptic(Bands& bands, const Rect& area, Ramp ramp)
{
    bands.push_back({area, ramp.from});
    for (int n = bandCount; n > 0; --n) {
        const int radius = Share(std::max(area.Width(), area.Height()) / 2, n);
        bands.push_back({AroundCentre(area, radius, radius), ramp[bandCount - n], true});
    }
}

}

std::array<Rect, 2> SplitAtMiddleColor(const Rect& rect, const DalGradient& gradient)
{
    const auto [left, top, right, bottom] = rect;
    const std::int64_t percent = std::min<int>(gradient.middle, 100);
    const std::int64_t dx = percent * rect.Width() / 100;
    switch (gradient.angle) {
    case 900: return {{{Minus(right, dx), top, right, bottom}, {left, top, Minus(right, dx + 1), bottom}}};
    case 2700: return {{{left, top, Plus(left, dx - 1), bottom}, {Plus(left, dx), top, right, bottom}}};
    case 1800: {
        const int y = Plus(top, (100 - percent) * rect.Height() / 100);
        return {{{left, y, right, bottom}, {left, top, right, Minus(y, 1)}}};
    }
    default: {
        const int y = Plus(top, percent * rect.Height() / 100);
        return {{{left, top, right, y}, {left, Plus(y, 1), right, bottom}}};
    }
    }
}

std::vector<GradientBand> GradientBands(const Rect& rect, const DalGradient& gradient)
{
    Bands bands;
    if (gradient.HasMiddleColor()) {
        const auto [first, second] = SplitAtMiddleColor(rect, gradient);
        AddLinear(bands, WithEdges(first), {gradient.startColor, gradient.middleColor}, gradient.angle);
        AddLinear(bands, WithEdges(second), {gradient.middleColor, gradient.endColor}, gradient.angle);
        return bands;
    }
    const Ramp ramp{gradient.startColor, gradient.endColor};
    switch (gradient.mode) {
    case GradientMode::Linear: AddLinear(bands, WithEdges(rect), ramp, gradient.angle); break;
    case GradientMode::Rectangular: AddRectangular(bands, WithEdges(rect), ramp); break;
    case GradientMode::Elliptic: AddElliptic(bands, WithEdges(rect), ramp); break;
    }
    return bands;
}

}
