#pragma once
#include <QString>

/// As the windows show it, exchange files name it and the update service compares it.
inline QString ProgramVersion() { return "11.zk"; }
