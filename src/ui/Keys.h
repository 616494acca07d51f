#pragma once
#include <QKeyEvent>

bool IsHeldKey(const QKeyEvent& press); // it only repeats the one before

inline bool IsEnter(const QKeyEvent& key) { return key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter; }
inline bool IsFunctionKey(const QKeyEvent& key) { return key.key() >= Qt::Key_F1 && key.key() <= Qt::Key_F12; }

/// In a timing window a function key counts once, however long it is held down.
inline bool IsHeldFunctionKey(const QKeyEvent& key) { return IsFunctionKey(key) && IsHeldKey(key); }

/// The key of a digit or a decimal point that moves or erases, since Num Lock is off.
inline bool LacksNumLock(const QKeyEvent& key)
{
    return key.modifiers() == Qt::KeypadModifier && key.key() >= Qt::Key_Insert && key.key() <= Qt::Key_PageDown;
}

inline const char* const numLockIsOff = "Verr. Num est désactivé : le pavé numérique n'écrit pas de chiffres.";
