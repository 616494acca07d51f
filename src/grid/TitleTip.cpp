#include "grid/TitleTip.h"

CGridTitleTip::CGridTitleTip(QWidget* view)
    : QWidget(view, Qt::ToolTip | Qt::WindowTransparentForInput | Qt::BypassGraphicsProxyWidget), view(view)
{
    setAttribute(Qt::WA_ShowWithoutActivating);
    setAttribute(Qt::WA_TransparentForMouseEvents);
}

void CGridTitleTip::Show(const Tip& wanted)
{
    hide();
    const QSize size = QFontMetrics(wanted.font).size(0, " " + wanted.text + " ");
    if (wanted.text.isEmpty() || size.width() <= wanted.area.width() || !QApplication::focusWidget()) return;
    tip = wanted;
    setGeometry({view->mapToGlobal(tip.area.topLeft()), size.expandedTo({0, tip.area.height()})});
    show();
}

void CGridTitleTip::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    const QPalette colours = QToolTip::palette();
    painter.fillRect(rect(), tip.background.isValid() ? tip.background : colours.toolTipBase().color());
    painter.setPen(tip.textColour.isValid() ? tip.textColour : colours.toolTipText().color());
    painter.drawRect(rect().adjusted(0, 0, -1, -1));
    painter.setFont(tip.font);
    painter.drawText(rect(), Qt::AlignLeft | Qt::AlignVCenter, " " + QString(tip.text).replace("\n", "\n "));
}
