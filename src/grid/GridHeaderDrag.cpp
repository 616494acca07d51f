#include "grid/GridHeaderDrag.h"

constexpr Qt::WindowFlags above = Qt::ToolTip | Qt::WindowTransparentForInput | Qt::WindowDoesNotAcceptFocus;

CGridDragCtrl::CGridDragCtrl(QWidget* cells, const QRect& cell) : QLabel(cells, above)
{
    setAttribute(Qt::WA_ShowWithoutActivating);
    setPixmap(cells->grab(cell & cells->rect()));
    resize(pixmap().deviceIndependentSize().toSize());
}

CGridDropCtrl::CGridDropCtrl(QWidget* cells, QSize header, bool betweenColumns, const QColor& colour)
    : QWidget(cells, above), vertical(betweenColumns)
{
    setAttribute(Qt::WA_ShowWithoutActivating);
    setPalette(colour);
    const int length = std::max(vertical ? header.height() : header.width(), 16) + 20;
    const QPolygon first({{8, 0}, {8, 4}, {11, 4}, {6, 9}, {1, 4}, {4, 4}, {4, 0}});
    QPolygon last;
    for (const QPoint point : first) last << QPoint(point.x(), length - point.y());
    QRegion arrows = QRegion(first) + last;
    if (!vertical) {
        const auto turned = [](const QPolygon& arrow) { return QTransform(0, 1, 1, 0, 0, 0).map(arrow); };
        arrows = QRegion(turned(first)) + turned(last);
    }
    resize(vertical ? QSize(16, length) : QSize(length, 16));
    setMask(arrows);
}

void CGridDropCtrl::MoveTo(QPoint start)
{
    move(parentWidget()->mapToGlobal(start) - (vertical ? QPoint(6, 10) : QPoint(10, 6)));
    show();
}
