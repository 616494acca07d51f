#pragma once
#include "data/Base.h"

/// Writes the coefficients between categories and the race codes into an exchange file. The user is told how it went.
bool ExportData(const CBase& base, const QString& path);
