#include "ui/TitleTip.h"

CTitleTip::CTitleTip(QWidget* cells) : QLabel(cells), cells(*cells)
{
    hide();
    setAttribute(Qt::WA_TransparentForMouseEvents);
    setAutoFillBackground(true);
    setFrameStyle(QFrame::Box | QFrame::Plain);
    setIndent(0); // else the frame moves the text, and its end is cut
    setTextFormat(Qt::PlainText);
}

void CTitleTip::Show(const QRect& where, const QString& text, int shift, const QFont* font, const QColor& textColour,
    const QColor& background)
{
    if (where.isEmpty() || isVisible() || !QApplication::focusWidget()) return;
    setFont(font ? *font : cells.font());
    const QString shown = ' ' + QString(text).replace('\n', "\n ") + ' ';
    const QSize needed = fontMetrics().size(0, shown);
    const int width = needed.width() + shift, lines = int(text.count('\n')) + 1;
    const bool tooHigh = lines > 1 && needed.height() > where.height();
    if (!tooHigh && where.left() + shift + width <= where.right() + 1 - shift) return;

    QPalette colours = QToolTip::palette();
    colours.setColor(QPalette::WindowText, textColour.isValid() ? textColour : colours.color(QPalette::ToolTipText));
    colours.setColor(QPalette::Window, background.isValid() ? background : colours.color(QPalette::ToolTipBase));
    setPalette(colours);
    setText(shown);
    cell = where;
    cells.setMouseTracking(true);
    cells.installEventFilter(this);

    // Within the window of the cells: in one of its own, the desktop would give it the mouse.
    QWidget* window = cells.window();
    setParent(window);
    const QSize room = window->size();
    QRect area(
        cells.mapTo(window, where.topLeft() + QPoint(shift, 0)), QSize(width, where.height() * (tooHigh ? lines : 1)));
    setWordWrap(width > room.width());
    if (wordWrap()) area.setSize({room.width(), heightForWidth(room.width())});
    area.moveRight(std::min(area.right(), room.width() - 1));
    area.moveBottom(std::min(area.bottom(), room.height() - 1));
    setGeometry(area);
    raise();
    show();
}

// It never outlives its cells.
void CTitleTip::setVisible(bool visible)
{
    QLabel::setVisible(visible);
    if (!visible && parentWidget() != &cells) setParent(&cells);
}

bool CTitleTip::eventFilter(QObject*, QEvent* event)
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
        cells.removeEventFilter(this);
        break;
    default: break;
    }
    return false;
}
