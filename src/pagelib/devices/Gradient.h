#pragma once
#include "pagelib/devices/DalTools.h"
#include <array>
#include <vector>

/// The geometry of gradients. The right and bottom edges of the rectangle to be filled belong to it.
namespace tyx {

/// Where a gradient of three colours runs from the start to the middle colour, and where from there to the end.
std::array<Rect, 2> SplitAtMiddleColor(const Rect& rect, const DalGradient& gradient);

struct GradientBand {
    Rect rect; // without its right and bottom edges
    Color color;
    bool isEllipse = false;
};

/// A gradient for devices that have none: plain shapes, to be painted in this order. Ellipses reach beyond `rect`.
std::vector<GradientBand> GradientBands(const Rect& rect, const DalGradient& gradient);

}
