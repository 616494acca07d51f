#include "pagelib/preview/windows/TyxFrameWindow.h"
#include "pagelib/preview/ThemeColors.h"
#include "pagelib/preview/windows/Preview.h"
#include "pagelib/preview/windows/PreviewIcons.h"
#include "pagelib/preview/windows/PreviewStatusBar.h"
#include "pagelib/preview/windows/PreviewToolbar.h"
#include "pagelib/preview/windows/TyxRuler.h"
#include "pagelib/preview/windows/TyxWindow.h"
#include "pagelib/tyx.h"
#include <QGridLayout>
#include <QKeyEvent>
#include <QScreen>
#include <QTimer>
#include <QWindow>

namespace tyx {

static Qt::WindowFlags FlagsOfWindow(bool closeEnabled)
{
    const auto frame = Qt::Window | Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowSystemMenuHint |
                       Qt::WindowMinMaxButtonsHint;
    return closeEnabled ? frame | Qt::WindowCloseButtonHint : frame;
}

TyxFrameWindow::TyxFrameWindow(Preview& preview, QWidget* parent)
    : QWidget(parent, parent ? Qt::Widget : FlagsOfWindow(preview.GetState().closeEnabled)),
      preview(preview),
      client(new TyxWindow(preview, *this))
{
    const int flags = preview.GetDocument().openFlags;
    if (!(flags & TYX_OPEN_NO_TOOLBAR)) toolbar = new PreviewToolbar(preview, this);
    if (!(flags & TYX_OPEN_NO_STATUS_BAR)) statusBar = new PreviewStatusBar(preview, this);
    if (!(flags & TYX_OPEN_NO_RULERS)) {
        corner = new RulerCorner(preview.GetState(), this);
        xRuler = new TyxRuler(preview.GetState(), PreviewModel::Horizontal, this);
        yRuler = new TyxRuler(preview.GetState(), PreviewModel::Vertical, this);
    }
    LayOut();
    ApplyLook();

    setAttribute(Qt::WA_QuitOnClose, false);
    setWindowTitle(HostText(preview.GetDocument().title));
    setWindowIcon(PreviewWindowIcon());
    setFocusProxy(client);
    hide(); // or it would come with its parent
    const QSize room = screen()->availableSize();
    resize(
        parent ? parent->size() : QSize(std::min(room.width() * 9 / 10, room.height() * 6 / 5), room.height() * 5 / 6));
}

TyxFrameWindow::~TyxFrameWindow() { preview.ForgetWindow(); }

void TyxFrameWindow::LayOut()
{
    auto* grid = new QGridLayout(this);
    grid->setContentsMargins({});
    grid->setSpacing(0);
    if (!isWindow()) grid->setSizeConstraint(QLayout::SetNoConstraint); // the host says how large it is
    if (toolbar) grid->addWidget(toolbar, 0, 0, 1, 2);
    if (corner) {
        grid->addWidget(corner, 1, 0);
        grid->addWidget(xRuler, 1, 1);
        grid->addWidget(yRuler, 2, 0);
    }
    grid->addWidget(client, 2, 1);
    if (statusBar) grid->addWidget(statusBar, 3, 0, 1, 2);
    grid->setRowStretch(2, 1);
    grid->setColumnStretch(1, 1);
    setLayoutDirection(Qt::LeftToRight); // as the page is measured
}

void TyxFrameWindow::Show(bool maximized)
{
    if (!isWindow()) return show();
    const bool wasVisible = isVisible();
    maximized ? showMaximized() : showNormal();
    if (wasVisible) return;
    client->setFocus();
    activateWindow();
}

void TyxFrameWindow::Place(QPoint topLeft, QSize size)
{
    constexpr int far = 16383; // an X server takes no more than twice this
    move(std::clamp(topLeft.x(), -far, far), std::clamp(topLeft.y(), -far, far));
    resize(std::clamp(size.width(), 0, far), std::clamp(size.height(), 0, far));
}

void TyxFrameWindow::CentreOver(const QWidget* reference, QSize wanted)
{
    const QRect room = (reference ? reference : this)->screen()->availableGeometry();
    const auto side = [](int asked, int ofScreen, int now) { return asked > 0 ? asked : asked == -2 ? ofScreen : now; };
    const QSize size(side(wanted.width(), room.width(), width()), side(wanted.height(), room.height(), height()));
    const QRect over = reference ? QRect(reference->mapToGlobal(QPoint()), reference->size()) : room;
    const auto start = [](int centred, int length, int first, int available) {
        return std::max(std::min(centred, first + available - length), first);
    };
    const QPoint topLeft(start(over.x() + (over.width() - size.width()) / 2, size.width(), room.x(), room.width()),
        start(over.y() + (over.height() - size.height()) / 2, size.height(), room.y(), room.height()));
    Place(isWindow() ? topLeft : parentWidget()->mapFromGlobal(topLeft), size);
}

void TyxFrameWindow::Follow()
{
    if (preview.GetDocument().closing) return;
    if (client->IsPainting()) { // the host has called while it paints an object
        QTimer::singleShot(0, this, [this] { Follow(); });
        return;
    }
    const Preview::Hold hold(preview);
    const auto flags = FlagsOfWindow(preview.GetState().closeEnabled);
    if (isWindow() && (flags ^ windowFlags()) & Qt::WindowCloseButtonHint) {
        overrideWindowFlags(flags); // setting them would hide the window
        if (windowHandle()) windowHandle()->setFlags(flags);
    }
    if (client->Follow() && corner)
        for (QWidget* part : std::initializer_list<QWidget*>{corner, xRuler, yRuler}) part->update();
    if (toolbar) toolbar->Follow();
    if (statusBar) statusBar->Follow();
}

void TyxFrameWindow::ApplyLook()
{
    const int theme = preview.GetState().theme;
    const ThemeColors colors = BuildThemeColors(theme, palette());
    if (toolbar) toolbar->ApplyLook(colors, theme == 0);
    if (statusBar) statusBar->ApplyLook(colors, theme == 0);
    update();
}

void TyxFrameWindow::InvalidatePage() { client->update(); }

void TyxFrameWindow::PaintNow()
{
    if (!client->IsPainting()) client->repaint(); // and with it whatever else waits
}

void TyxFrameWindow::BeginPageEntry()
{
    if (statusBar) statusBar->BeginPageEntry();
}

void TyxFrameWindow::EndInput()
{
    client->CancelDrag();
    if (statusBar) statusBar->EndPageEntry();
}

void TyxFrameWindow::MoveRulerMarkers(QPoint point)
{
    if (!corner) return;
    xRuler->MoveMarker(point.x());
    yRuler->MoveMarker(point.y());
}

// A key that does nothing here goes on to the host's widget.
void TyxFrameWindow::keyPressEvent(QKeyEvent* event)
{
    const Preview::Hold hold(preview);
    const bool hadZoomTool = preview.GetState().model.GetMode() == ScaleMode::ZoomTool;
    const std::optional<PreviewAction> action = preview.GetState().keys.Find(*event);
    event->setAccepted(action && (preview.Perform(*action) || (action == PreviewAction::PageEntry && statusBar) ||
                                     (action == PreviewAction::EndZoomTool && hadZoomTool)));
}

void TyxFrameWindow::wheelEvent(QWheelEvent* event) { client->TurnWheel(*event); }

void TyxFrameWindow::closeEvent(QCloseEvent* event)
{
    const bool isAllowed = preview.GetState().closeEnabled || !event->spontaneous();
    event->setAccepted(isAllowed && preview.RequestClose());
}

void TyxFrameWindow::showEvent(QShowEvent*) { preview.Refresh(); }

void TyxFrameWindow::changeEvent(QEvent* event)
{
    if (event->type() == QEvent::PaletteChange) ApplyLook();
    QWidget::changeEvent(event);
}

}
