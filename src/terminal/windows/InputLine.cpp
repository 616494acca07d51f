#include "terminal/windows/InputLine.h"
#include <QKeyEvent>

InputLine::InputLine()
{
    setMaxLength(257);
    setAccessibleName("Line to send");
}

QString InputLine::Take()
{
    const QString line = text();
    clear();
    return line;
}

void InputLine::keyPressEvent(QKeyEvent* event)
{
    if (history && (event->key() == Qt::Key_Up || event->key() == Qt::Key_Down)) {
        const int typed = hasSelectedText() ? selectionStart() : cursorPosition();
        return Offer(
            history->Browse(text().left(typed), event->key() == Qt::Key_Up ? History::Older : History::Newer), typed);
    }
    QLineEdit::keyPressEvent(event);
    const bool isCharacter = event->isAccepted() && !event->text().isEmpty() && event->text().front().isPrint();
    if (history && isCharacter && !hasSelectedText() && cursorPosition() > 0)
        Offer(history->Complete(text().left(cursorPosition())), cursorPosition());
}

// A line without a typed beginning keeps the caret at its start, so that the next Up is not held to that line.
void InputLine::Offer(const std::optional<QString>& line, int typed)
{
    if (!line) return;
    setText(*line);
    if (typed > 0) setSelection(typed, int(line->size()) - typed);
    else setCursorPosition(0);
}
