#include "timing/windows/tools/FloatingBar.h"
#include "ui/Aside.h"

FloatingBar::FloatingBar(int templateId, QWidget* parent) : CResizingDialog(templateId, parent)
{
    StandAside(*this);
    setSizeGripEnabled(false);
}

void FloatingBar::ShowInCorner(Qt::Corner corner)
{
    constexpr QSize around(4, 28); // what the desktop adds
    constexpr int windowButtons = 90;
    const QRect room = parentWidget()->window()->geometry();
    const QSize whole = sizeHint() + around;
    const QPoint bottom = room.bottomRight() - QPoint(whole.width(), whole.height());
    if (!testAttribute(Qt::WA_Moved))
        move(corner == Qt::TopRightCorner ? QPoint(bottom.x() - windowButtons, room.top()) : bottom);
    show();
}

bool FloatingBar::event(QEvent* event)
{
    const bool isHandled = CResizingDialog::event(event);
    const QEvent::Type type = event->type();
    isPlaced |= type == QEvent::Move && isVisible();
    if (type == QEvent::Show || type == QEvent::Hide || type == QEvent::Move || type == QEvent::Resize) onPlaced();
    return isHandled;
}
