#pragma once
#include "editions/menu/MenuFile.h"

class QWidget;

/// What Menu/Menu.Lua inserts when its function Init is called; after an error, which is told, what it had inserted by
/// then. Its table Menu gets the fields dialog, TVI_ROOT, name, InsertItemTree and helloWorld.
EditionItems RunMenuScript(QWidget& dialog, const CBase& base, const QString& menuName);
