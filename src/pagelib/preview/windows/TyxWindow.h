#pragma once
#include "pagelib/preview/PreviewModel.h"
#include <QWidget>

class QRubberBand;
class QScrollBar;

namespace tyx {

class Preview;
class TyxFrameWindow;

/// The page with its two scroll bars, and what the mouse does on it.
class TyxWindow : public QWidget {
public:
    TyxWindow(Preview& preview, TyxFrameWindow& frame);

    bool Follow(); // true when the page has moved, or is measured otherwise
    bool IsPainting() const { return isPainting; }
    void CancelDrag();
    void TurnWheel(const QWheelEvent& event);

    QSize sizeHint() const override { return {640, 480}; }
    QSize minimumSizeHint() const override { return {60, 60}; }

protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void leaveEvent(QEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;

private:
    /// What the pixels on the screen depend on, beside the page itself and where it is scrolled to.
    struct Look {
        double scale = 0;
        QSize client;
        bool inInches = false, gridVisible = false, gridOnTop = false;
        bool operator==(const Look&) const = default;
    };

    const PreviewModel& GetModel() const;
    QRect GetClientRect() const { return {0, 0, GetModel().X().client, GetModel().Y().client}; }
    void ChangeModel(const std::function<void(PreviewModel&)>& change);
    void FollowWithBar(PreviewModel::Direction direction, const QRect& place);
    void TakeFocus();
    void EndDrag(QPoint point);
    void ChooseCursor();

    Preview& preview;
    TyxFrameWindow& frame;
    QScrollBar* bars[2];
    QRubberBand* band;
    Look shownLook;
    QPoint shownOffset;
    std::optional<QPoint> pointer, dragStart;
    QPoint wheelRest; // of a wheel or a touchpad that moves by less than a step
    bool isPainting = false;
};

}
