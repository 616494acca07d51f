#pragma once
#include <QKeyEvent>

/// In a timing window a function key counts once, however long it is held down.
inline bool IsHeldFunctionKey(const QKeyEvent& key)
{
    return key.isAutoRepeat() && key.key() >= Qt::Key_F1 && key.key() <= Qt::Key_F12;
}
