#pragma once
#include "results/SqlTableChrono.h"

/// Adds the times at `count` points along the course (Inter1, Inter2 ...) in one run, those of the sections between them
/// (I2-I1) and from the last one to the finish (Fin-I2), each with its ranks (CltI1, CltI2-I1, CltFin-I2). These are
/// plain positions: nobody shares one. The rows end in the order of the last section.
void ComputeSplitTimes(CSqlTableChrono& results, int run, int count);
