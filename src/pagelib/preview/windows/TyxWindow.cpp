#include "pagelib/preview/windows/TyxWindow.h"
#include "pagelib/preview/windows/Preview.h"
#include "pagelib/preview/windows/PreviewIcons.h"
#include "pagelib/preview/windows/SheetPainter.h"
#include "pagelib/preview/windows/TyxFrameWindow.h"
#include "pagelib/preview/windows/TyxRuler.h"
#include <QApplication>
#include <QPainter>
#include <QPaintEvent>
#include <QRubberBand>
#include <QScopedValueRollback>
#include <QScrollBar>

namespace tyx {

using enum PreviewModel::Direction;

static Point PointOf(QPoint point) { return {point.x(), point.y()}; }

TyxWindow::TyxWindow(Preview& preview, TyxFrameWindow& frame)
    : QWidget(&frame),
      preview(preview),
      frame(frame),
      bars{new QScrollBar(Qt::Horizontal, this), new QScrollBar(Qt::Vertical, this)},
      band(new QRubberBand(QRubberBand::Rectangle, this))
{
    setAttribute(Qt::WA_OpaquePaintEvent);
    setMouseTracking(true);
    setFocusPolicy(Qt::TabFocus); // a click is for TakeFocus to decide
    for (const auto direction : {Horizontal, Vertical}) {
        QScrollBar* bar = bars[direction];
        bar->hide();
        bar->setCursor(Qt::ArrowCursor);
        bar->setAutoFillBackground(true);
        bar->setAttribute(Qt::WA_NoMousePropagation);
        connect(bar, &QScrollBar::valueChanged, this, [=, this](int position) {
            ChangeModel([&](PreviewModel& model) { model.ScrollTo(direction, position); });
        });
    }
}

const PreviewModel& TyxWindow::GetModel() const { return preview.GetState().model; }

void TyxWindow::ChangeModel(const std::function<void(PreviewModel&)>& change)
{
    preview.Change([&](PreviewState& state) { change(state.model); });
}

bool TyxWindow::Follow()
{
    const PreviewState& state = preview.GetState();
    const QRect client = GetClientRect();
    FollowWithBar(Horizontal, {0, client.height(), client.width(), height() - client.height()});
    FollowWithBar(Vertical, {client.width(), 0, width() - client.width(), client.height()});
    if (state.model.GetMode() != ScaleMode::ZoomTool) CancelDrag();
    ChooseCursor();

    const Look look{state.model.GetScale(), client.size(), state.inInches, state.gridVisible, state.gridOnTop};
    const QPoint offset(state.model.X().GetOffset(), state.model.Y().GetOffset());
    const QPoint moved = std::exchange(shownOffset, offset) - offset;
    if (std::exchange(shownLook, look) != look) {
        update();
        return true;
    }
    if (moved.isNull()) return false;
    if (dragStart) *dragStart += moved;
    // Only what comes into view is painted, provided that the rest moves by whole pixels of the screen.
    const bool canMovePixels = !band->isVisible() && devicePixelRatio() == qRound(devicePixelRatio());
    canMovePixels ? scroll(moved.x(), moved.y(), client) : update();
    return true;
}

void TyxWindow::FollowWithBar(PreviewModel::Direction direction, const QRect& place)
{
    const PreviewModel::Axis& axis = GetModel().Along(direction);
    QScrollBar* bar = bars[direction];
    const QSignalBlocker silent(bar);
    bar->setRange(0, axis.maximum);
    bar->setPageStep(axis.GetPageStep());
    bar->setValue(axis.position);
    bar->setGeometry(place);
    bar->setVisible(!place.isEmpty());
}

void TyxWindow::paintEvent(QPaintEvent* event)
{
    if (preview.GetDocument().closing) return;
    const Preview::Hold hold(preview);
    const QScopedValueRollback painting(isPainting, true);
    QPainter painter(this);
    const QRect client = GetClientRect();
    painter.fillRect(QRect(client.bottomRight() + QPoint(1, 1), rect().bottomRight()), palette().window());
    const QRect area = (event->region() & client).boundingRect();
    if (!area.isEmpty()) PaintSheet(painter, area, preview, TyxRuler::DigitWidth(font()));
}

void TyxWindow::resizeEvent(QResizeEvent*)
{
    frame.EndInput();
    ChangeModel([&](PreviewModel& model) {
        model.SetWindow({width(), height()}, bars[Vertical]->sizeHint().width(), logicalDpiX(), logicalDpiY());
    });
}

// ---- The mouse

/// A host's widget that takes keys gets them, and may pass them on.
void TyxWindow::TakeFocus()
{
    QWidget* host = frame.isWindow() ? nullptr : frame.parentWidget();
    (host && host->focusPolicy() != Qt::NoFocus ? host : this)->setFocus(Qt::MouseFocusReason);
}

void TyxWindow::mousePressEvent(QMouseEvent* event)
{
    frame.EndInput();
    TakeFocus();
    if (event->button() != Qt::LeftButton || !GetClientRect().contains(event->pos())) return;
    if (GetModel().GetMode() == ScaleMode::ZoomTool) dragStart = event->pos();
    else preview.Click(PointOf(event->pos()));
}

void TyxWindow::mouseMoveEvent(QMouseEvent* event)
{
    pointer = event->pos();
    frame.MoveRulerMarkers(*pointer);
    ChooseCursor();
    if (!dragStart) return;
    band->setGeometry(QRect::span(*dragStart, *pointer));
    band->show();
}

void TyxWindow::mouseReleaseEvent(QMouseEvent* event)
{
    const Point point = PointOf(event->pos());
    if (event->button() == Qt::LeftButton) EndDrag(event->pos());
    if (event->button() == Qt::RightButton && GetModel().GetMode() == ScaleMode::ZoomTool)
        ChangeModel([&](PreviewModel& model) { model.ZoomOut(point); });
    if (event->button() != Qt::MiddleButton) return;
    preview.Run(event->modifiers() & Qt::ShiftModifier     ? PreviewCommand::FullPage
                : event->modifiers() & Qt::ControlModifier ? PreviewCommand::PageWidth
                                                           : PreviewCommand::ZoomTool);
}

void TyxWindow::EndDrag(QPoint point)
{
    if (!dragStart) return;
    constexpr int leastSide = 5; // as dragged: up or to the left counts as a click
    const Rect dragged{dragStart->x(), dragStart->y(), point.x(), point.y()};
    CancelDrag();
    ChangeModel([&](PreviewModel& model) {
        if (dragged.Width() < leastSide || dragged.Height() < leastSide) model.ZoomIn(PointOf(point));
        else model.ZoomToRect(dragged);
    });
}

void TyxWindow::CancelDrag()
{
    dragStart.reset();
    band->hide();
}

void TyxWindow::TurnWheel(const QWheelEvent& event)
{
    constexpr int notch = QWheelEvent::DefaultDeltasPerStep;
    const bool zooms = event.modifiers() & Qt::ControlModifier;
    wheelRest += event.angleDelta() * (zooms ? 1 : QApplication::wheelScrollLines());
    const QPoint steps(wheelRest.x() / notch, wheelRest.y() / notch);
    wheelRest -= steps * notch;
    ChangeModel([&](PreviewModel& model) {
        if (!zooms) {
            model.ScrollBy(Horizontal, -steps.x());
            model.ScrollBy(Vertical, -steps.y());
        } else if (steps.y() > 0) model.ZoomIn();
        else if (steps.y() < 0) model.ZoomOut();
    });
}

void TyxWindow::leaveEvent(QEvent*)
{
    pointer.reset();
    frame.MoveRulerMarkers({-1, -1});
}

void TyxWindow::focusOutEvent(QFocusEvent*) { CancelDrag(); }

void TyxWindow::ChooseCursor()
{
    if (GetModel().GetMode() == ScaleMode::ZoomTool) {
        if (cursor().shape() != Qt::BitmapCursor) setCursor(ZoomCursor(devicePixelRatio()));
        return;
    }
    const auto shape = pointer && preview.IsClickable(PointOf(*pointer)) ? Qt::PointingHandCursor : Qt::ArrowCursor;
    if (cursor().shape() != shape) setCursor(shape);
}

}
