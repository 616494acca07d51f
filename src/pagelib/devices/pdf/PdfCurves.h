#pragma once
#include "pagelib/devices/pdf/PdfText.h"

/// The paths of round shapes, as Bézier curves. Rectangles and points are in the page's coordinates, where a top is
/// greater than its bottom. No path is closed: the operator that paints it does that.
namespace tyx {

void WriteEllipse(PdfText& out, const Rect& box);
void WriteRoundRect(PdfText& out, const Rect& rect, int cornerWidth, int cornerHeight);
void WritePie(PdfText& out, const Rect& box, Point start, Point end); // counter-clockwise, as the next two
void WriteArc(PdfText& out, const Rect& box, Point start, Point end); // scales the page: put it between "q" and "Q"

/// What a viewer sees of the rim of a slice: nothing, one band, or two when the slice goes round the back.
void WritePieEdge(PdfText& out, const Rect& box, Point start, Point end, int depth);

}
