#pragma once
#include "data/values/SqlRecord.h"
#include <QStringList>

/// What somebody has changed of a record since it was `before`. Another desk may change the rest meanwhile, so only these
/// columns are stored.
QStringList FindChanged(const CSqlRecord& before, const CSqlRecord& now);
