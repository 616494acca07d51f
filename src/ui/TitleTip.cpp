#include "ui/TitleTip.h"

CTitleTip::CTitleTip(QWidget* cells)
    : QLabel(cells, Qt::ToolTip | Qt::WindowTransparentForInput | Qt::WindowDoesNotAcceptFocus)
{
    setAttribute(Qt::WA_ShowWithoutActivating);
    setFrameStyle(QFrame::Box | QFrame::Plain);
    setTextFormat(Qt::PlainText);
}

void CTitleTip::Show(const QRect& where, const QString& text, int shift, const QFont* font, const QColor& textColour,
    const QColor& background)
{
    QWidget* cells = parentWidget();
    if (where.isEmpty() || isVisible() || !QApplication::focusWidget()) return;
    setFont(font ? *font : cells->font());
    const QString shown = ' ' + QString(text).replace('\n', "\n ") + ' ';
    const QSize needed = fontMetrics().size(0, shown);
    const int width = needed.width() + shift, lines = int(text.count('\n')) + 1;
    const bool tooHigh = lines > 1 && needed.height() > where.height();
    if (!tooHigh && where.left() + shift + width <= where.right() + 1 - shift) return;

    QPalette colours = QToolTip::palette();
    if (textColour.isValid()) colours.setColor(QPalette::WindowText, textColour);
    if (background.isValid()) colours.setColor(QPalette::Window, background);
    setPalette(colours);
    setText(shown);
    cell = where;
    setGeometry(QRect(
        cells->mapToGlobal(where.topLeft() + QPoint(shift, 0)), QSize(width, where.height() * (tooHigh ? lines : 1))));
    cells->setMouseTracking(true);
    cells->installEventFilter(this);
    show();
}

bool CTitleTip::eventFilter(QObject* cells, QEvent* event)
{
    switch (event->type()) {
    case QEvent::MouseMove:
        if (cell.contains(static_cast<QMouseEvent*>(event)->position().toPoint())) break;
        [[fallthrough]];
    case QEvent::Leave:
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
    case QEvent::Wheel:
    case QEvent::KeyPress:
    case QEvent::Hide:
    case QEvent::WindowDeactivate:
        hide();
        cells->removeEventFilter(this);
        break;
    default: break;
    }
    return false;
}
