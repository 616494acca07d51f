#pragma once
#include "core/Profile.h"
#include "terminal/windows/LogPane.h"
class QPrinter;

/// Each asks the user where the log shall go, and tells when it did not get there.
void SaveLog(LogPane& log, Profile& settings); // the selection, if there is one
void PrintLog(LogPane& log);

bool PrintText(const LogText& text, const QFont& font, QPrinter& printer);
