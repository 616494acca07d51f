#pragma once
#include "pagelib/preview/PreviewState.h"
#include <QWidget>

namespace tyx {

/// The ruler above the page or the one beside it, with a marker that follows the pointer.
class TyxRuler : public QWidget {
public:
    static constexpr int thickness = 24;
    static int DigitWidth(const QFont& ofWindow);

    TyxRuler(const PreviewState& state, PreviewModel::Direction direction, QWidget* parent);

    void MoveMarker(int position); // -1 hides it

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    bool IsVertical() const { return direction == PreviewModel::Vertical; }
    QRect Turned(const QRect& ofHorizontalRuler) const;
    QRect MarkerRect() const { return Turned({marker, 5, 1, 16}); }
    void PaintTicks(QPainter& painter) const;

    const PreviewState& state;
    const PreviewModel::Direction direction;
    int marker = -1;
};

/// The box in which the two rulers meet; it names their unit.
class RulerCorner : public QWidget {
public:
    RulerCorner(const PreviewState& state, QWidget* parent);

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    const PreviewState& state;
};

}
