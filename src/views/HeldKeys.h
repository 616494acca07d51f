#pragma once
#include <QKeyEvent>

bool IsHeldKey(const QKeyEvent& press); // it only repeats the one before

/// In a timing window a function key counts once, however long it is held down.
inline bool IsHeldFunctionKey(const QKeyEvent& key)
{
    return key.key() >= Qt::Key_F1 && key.key() <= Qt::Key_F12 && IsHeldKey(key);
}
