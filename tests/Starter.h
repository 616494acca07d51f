#pragma once
#include <QString>

/// What holds for every test, with windows or without: a warning fails it, of Qt or of the program's own, and one whose
/// name begins with MySql is skipped without the server that ctest starts for it.
void WatchTests();

/// Where a test leaves a picture for whoever wants to look at it: in the folder that PICTURES names, which is made. Empty
/// without one.
QString PicturePath(const QString& name);
