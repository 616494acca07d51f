#pragma once
#include "results/SqlTableChrono.h"

bool IsLongDistance(const QString& activity); // all but slalom, freestyle and challenges

/// The table of the class that the activity needs: of the current run, or with every boat.
std::unique_ptr<CSqlTableChrono> LoadResults(CBase& race, bool ofRun);
