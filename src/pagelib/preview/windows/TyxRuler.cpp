#include "pagelib/preview/windows/TyxRuler.h"
#include "pagelib/preview/RulerTicks.h"
#include "pagelib/preview/ThemeColors.h"
#include <QPainter>

namespace tyx {

namespace {

constexpr int thickness = TyxRuler::thickness, shadowAt = 22;

QFont FontOfLabels(QFont font)
{
    font.setPixelSize(10);
    return font;
}

QBrush Gradient(const ThemeColors& colors, bool leftToRight)
{
    QLinearGradient gradient({}, leftToRight ? QPointF(thickness, 0) : QPointF(0, thickness));
    gradient.setStops({{0, colors.gradientStart}, {1, colors.gradientEnd}});
    return gradient;
}

/// From the ruler's outer edge; all ticks end at its shadow.
int StartOf(const RulerTick& tick, bool isVertical)
{
    switch (tick.kind) {
    case RulerTick::Label: return isVertical ? 8 : 10;
    case RulerTick::Middle: return isVertical ? 12 : 14;
    case RulerTick::Lone: return isVertical ? 14 : 12;
    default: return !isVertical ? 17 : tick.label < 100 ? 15 : 18;
    }
}

}

int TyxRuler::DigitWidth(const QFont& ofWindow) { return QFontMetrics(FontOfLabels(ofWindow)).horizontalAdvance('0'); }

TyxRuler::TyxRuler(const PreviewState& state, PreviewModel::Direction direction, QWidget* parent)
    : QWidget(parent), state(state), direction(direction)
{
    setAttribute(Qt::WA_OpaquePaintEvent);
    IsVertical() ? setFixedWidth(thickness) : setFixedHeight(thickness);
}

void TyxRuler::MoveMarker(int position)
{
    if (position == marker) return;
    update(MarkerRect());
    marker = position;
    update(MarkerRect());
}

QRect TyxRuler::Turned(const QRect& rect) const
{
    return IsVertical() ? QRect(rect.y(), rect.x(), rect.height(), rect.width()) : rect;
}

void TyxRuler::paintEvent(QPaintEvent*)
{
    const ThemeColors colors = BuildThemeColors(state.theme, palette());
    const int length = Turned(rect()).width();
    QPainter painter(this);
    painter.fillRect(rect(), Gradient(colors, IsVertical()));
    painter.fillRect(Turned({0, 0, length, 1}), palette().light());
    painter.fillRect(Turned({0, shadowAt, length, 1}), colors.darkLine);
    painter.fillRect(Turned({0, shadowAt + 1, length, 1}), palette().shadow());
    PaintTicks(painter);
    painter.fillRect(MarkerRect(), colors.marker);
}

void TyxRuler::PaintTicks(QPainter& painter) const
{
    const int offset = state.model.Along(direction).GetOffset();
    const RulerScale scale{IsVertical(), state.inInches, state.model.GetZoomedDpi(direction), DigitWidth(font())};
    painter.setFont(FontOfLabels(font()));
    painter.setPen(palette().windowText().color());
    for (const RulerTick& tick : RulerTicks(scale, offset, offset + Turned(rect()).width())) {
        const int at = tick.at - offset, start = StartOf(tick, IsVertical());
        painter.fillRect(Turned({at, start, 1, shadowAt - start}), palette().windowText());
        if (tick.kind != RulerTick::Label) continue;
        const QRect place = IsVertical() ? QRect(1, at + 1, tick.label < 100 ? 13 : 17, 16) : QRect(at + 3, 2, 50, 14);
        const auto side = IsVertical() ? Qt::AlignRight : Qt::AlignLeft;
        painter.drawText(place, int(side) | Qt::TextDontClip, QString::number(tick.label));
    }
}

RulerCorner::RulerCorner(const PreviewState& state, QWidget* parent) : QWidget(parent), state(state)
{
    setFixedSize(thickness, thickness);
}

void RulerCorner::paintEvent(QPaintEvent*)
{
    const ThemeColors colors = BuildThemeColors(state.theme, palette());
    QPainter painter(this);
    painter.fillRect(rect(), Gradient(colors, true));
    painter.setPen(Qt::NoPen);
    painter.setBrush(Gradient(colors, false));
    painter.drawPolygon(QPolygon({{0, 0}, {thickness, 0}, {thickness, thickness}}));
    painter.fillRect(0, 0, thickness, 1, palette().light());
    painter.fillRect(0, 0, 1, thickness, palette().light());
    painter.fillRect(shadowAt, shadowAt, 2, 2, colors.darkLine);
    painter.fillRect(shadowAt + 1, shadowAt + 1, 1, 1, palette().shadow());
    painter.setFont(FontOfLabels(font()));
    painter.setPen(palette().windowText().color());
    painter.drawText(rect().adjusted(0, 0, -1, -1), Qt::AlignCenter, state.inInches ? "in." : "cm");
}

}
