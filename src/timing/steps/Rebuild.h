#pragma once
#include "timing/impulses/BackupFile.h"
#include "timing/steps/Change.h"

/// Enters the lines of a backup file and then what has come since it was written, each as if it came only now. So the
/// older passages are known when a bib is found that a box has proposed without them.
void Rebuild(TimedRun& run, Change& change, const Backup& backup);
