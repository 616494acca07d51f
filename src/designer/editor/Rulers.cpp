#include "designer/editor/Rulers.h"
#include "report/style/Units.h"
#include "ui/Colours.h"
#include "ui/Prompts.h"

double PixelsPer(MeasureUnit unit)
{
    return unit == MeasureUnit::Pixels ? 1 : unit == MeasureUnit::Inches ? dpi : dpi / 2.54;
}

static void UseSmallFont(QWidget& widget)
{
    QFont small = widget.font();
    small.setPixelSize(10);
    widget.setFont(small);
}

// ---- Rulers

CRuler::CRuler(Qt::Orientation direction) : direction(direction)
{
    direction == Qt::Horizontal ? setFixedHeight(thickness) : setFixedWidth(thickness);
    UseSmallFont(*this);
}

void CRuler::SetUnit(MeasureUnit newUnit)
{
    if (std::exchange(unit, newUnit) != newUnit) SetMark({});
}

void CRuler::SetView(double newZoom, int newOffset)
{
    if (zoom == newZoom && offset == newOffset) return;
    zoom = newZoom;
    offset = newOffset;
    SetMark({});
}

void CRuler::SetMark(std::optional<int> position, bool isDragging)
{
    mark = position;
    marksDragging = isDragging;
    update();
}

QString CRuler::GetMarkText() const
{
    if (!mark) return {};
    return QString::number((offset + *mark) / (zoom * PixelsPer(unit)), 'f', unit == MeasureUnit::Pixels ? 0 : 1);
}

QPoint CRuler::At(int along, int fromPage) const
{
    const QPoint point(along, thickness - 1 - fromPage);
    return direction == Qt::Horizontal ? point : point.transposed();
}

void CRuler::paintEvent(QPaintEvent*)
{
    const int length = direction == Qt::Horizontal ? width() : height();
    QPainter painter(this);
    painter.fillRect(rect(), Colours::stripe);
    DrawScale(painter, length);
    painter.setPen(Colours::edge);
    painter.drawLine(At(0, 0), At(length, 0));
    if (mark) DrawMark(painter);
}

void CRuler::DrawScale(QPainter& painter, int length) const
{
    const double step = zoom * (unit == MeasureUnit::Pixels ? 100 : PixelsPer(unit)); // from a number to the next
    if (step <= 10) return;
    const int ticksApart = step >= 30 ? 1 : 5, numbersApart = step >= 18 ? 1 : 2; // closer ones would run together
    for (int tenth = std::max(0, int(offset / step)) * 10;; tenth += ticksApart) {
        const int at = qRound(tenth * step / 10) - offset;
        if (at > length + step) return;
        painter.setPen(tenth % 5 ? Colours::edge : Colours::faintInk);
        painter.drawLine(At(at, 0), At(at, tenth % 10 == 0 ? 8 : tenth % 5 == 0 ? 6 : 3));
        if (tenth % (10 * numbersApart)) continue;
        QRect place(0, 0, 2 * thickness, thickness);
        place.moveCenter(At(at, 16));
        painter.drawText(place, Qt::AlignCenter, QString::number(tenth / 10));
    }
}

void CRuler::DrawMark(QPainter& painter) const
{
    painter.setPen(marksDragging ? QPen(Colours::ink) : QPen(Qt::red, 2));
    if (marksDragging) painter.drawPolygon(QPolygon{At(*mark - 2, 7), At(*mark + 2, 7), At(*mark, 2)});
    else painter.drawLine(At(*mark, 1), At(*mark, 12));
}

// ---- Corner box

CCornerBox::CCornerBox()
{
    setFixedSize(CCornerBox::sizeHint());
    setAutoRaise(true);
    setFocusPolicy(Qt::NoFocus);
    setToolTip("Règle de Mesures");
    UseSmallFont(*this);
    SetUnit(unit);
    connect(this, &QToolButton::clicked, this, [this] {
        CRulerMeasurementsDialog dialog(int(unit), this);
        if (dialog.exec()) Q_EMIT UnitChosen(MeasureUnit(dialog.unit.currentIndex()));
    });
}

void CCornerBox::SetUnit(MeasureUnit newUnit)
{
    unit = newUnit;
    setText(unit == MeasureUnit::Pixels ? "px" : unit == MeasureUnit::Inches ? "po" : "cm");
}
