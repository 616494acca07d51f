#pragma once
#include "data/Base.h"

/// A competition as its dialogs edit it: the current records of the tables Evenement and Epreuve, and the loaded rows of
/// its runs, their categories and its officials.

void StartCompetition(CBase& base, const QString& activity, const QString& label); // an empty one
void SetNbRuns(CBase& base, int count);                                            // the loaded runs follow
bool StoreCompetition(CBase& base); // a new one gets its numbers; false: nothing was written

/// Whether a licensee may be the chief judge of a competition.
enum class JudgeCheck { Sufficient, NotListed, TooLow };
JudgeCheck CheckChiefJudge(CBase& base, int licence, const QString& activity, const QString& level);
