#pragma once
#include "data/values/SqlRecord.h"

/// The file name proposed for a competition, without extension: "20240517_Slalom de la Vallée".
QString ExportName(const CSqlRecord& competition);
