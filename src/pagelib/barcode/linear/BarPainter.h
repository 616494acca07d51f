#pragma once
#include "pagelib/barcode/linear/BarParams.h"

namespace tyx {

class Dal;

/// Draws a linear barcode into a rectangle of the device, its texts in the device's font, which is turned like it.
/// Modules are a whole number of steps wide. A step is a unit of the device, so that a scanner finds all bars true,
/// unless `stepsPerUnit` makes it finer: a preview shows what a printer would.
/// Draws nothing, and answers false, when no symbology accepts the text or the rectangle is too narrow or too low.
bool DrawBarcode(Dal& device, const Rect& rect, const BarParams& params, double stepsPerUnit = 1);

}
