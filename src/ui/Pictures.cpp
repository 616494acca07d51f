#include "ui/Pictures.h"
#include "core/Folders.h"

QIcon Picture(const QString& name) { return QIcon(FindFile("Icons/" + name + ".svg")); }
