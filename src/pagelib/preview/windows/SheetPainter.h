#pragma once

class QPainter;
class QRect;

namespace tyx {

class Preview;

/// Paints a part of the client area: the paper on its desk, the grid and the objects of the shown page. The grid's
/// lines stand at the labels of rulers whose digits have that width.
void PaintSheet(QPainter& painter, const QRect& area, const Preview& preview, int digitWidth);

}
