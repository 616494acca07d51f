#pragma once
#include <QtWidgets>

/// A key above the letters: the first is that of 1, the tenth that of 0, whatever its keyboard writes there.
inline void PressAbove(QWidget& window, int place, const QString& text)
{
    constexpr quint32 before = 9; // keys of a desktop, such as Escape
    QKeyEvent press(QEvent::KeyPress, text.toUpper()[0].unicode(), Qt::NoModifier, before + quint32(place), 0, 0, text);
    QApplication::sendEvent(window.window()->focusWidget(), &press);
}

/// Types digits on a French keyboard, which has them under Shift, without it.
inline void TypeWithoutShift(QWidget& window, const QString& digits)
{
    for (const QChar digit : digits) {
        const int place = digit == '0' ? 10 : digit.digitValue();
        PressAbove(window, place, QString("&é\"'(-è_çà").mid(place - 1, 1));
    }
}
