#pragma once
#include "results/SqlTableChrono.h"

/// The rounds before this one, for a race run as qualification, semi-final and final: round 1 is the last before it.

/// Adds columns such as @QUALIF1_TPS, @QUALIF1_CLTC2 and @QUALIF_FINAL_CLT, and the boats that only took part in earlier
/// rounds. The rows end in the final order.
void ComputeQualification(CSqlTableChrono& results);

void BuildRunTimeText(CSqlTableChrono& results, int run);                     // @STRING_TPS<run>
void BuildQualificationRunText(CSqlTableChrono& results, int round, int run); // @STRING_QUALIF<round>_TPS<run>

/// "  95,31 +   52 =  147,31": raw time, penalty in seconds and time of a run, in columns that line up as long as they fit.
QString RunTimeLine(int raw, const QString& penalty, int time);
