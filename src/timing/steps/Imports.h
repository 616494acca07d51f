#pragma once
#include "timing/run/TimedRun.h"

/// Sequences from elsewhere. The imports answer false only when the database refused, and have then changed nothing.

// For a file that is of another competition, or may be of another run; else empty.
QString GetImportQuestion(const TimedRun& run, const QString& path);
bool ImportSequences(TimedRun& run, const QString& path); // replays a backup file, and regenerates every time

/// The sequences of one channel in another run or competition, as new impulses. No time is computed from them yet.
bool CopySequences(TimedRun& run, Channel channel, const QString& competition, const QString& otherRun);
