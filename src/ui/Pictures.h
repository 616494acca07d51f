#pragma once
#include <QtWidgets>

/// The program's own drawing of that name, sharp at any size: Picture("print").
QIcon Picture(const QString& name);
