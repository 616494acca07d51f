#include "timing/windows/tools/FloatingBar.h"

FloatingBar::FloatingBar(int templateId, QWidget* parent) : CResizingDialog(templateId, parent)
{
    setWindowFlags(Qt::Tool | Qt::WindowDoesNotAcceptFocus);
    setAttribute(Qt::WA_ShowWithoutActivating);
    setSizeGripEnabled(false);
}

void FloatingBar::ShowInCorner(Qt::Corner corner)
{
    constexpr QSize around(8, 28); // what the desktop adds
    const QRect room = parentWidget()->window()->geometry();
    const QSize whole = sizeHint() + around;
    if (!testAttribute(Qt::WA_Moved))
        move(room.right() - whole.width(), corner == Qt::TopRightCorner ? room.top() : room.bottom() - whole.height());
    show();
}
