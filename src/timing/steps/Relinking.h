#pragma once
#include "timing/run/TimedRun.h"

/// What computers tell each other once they are linked again: the starts and passages, and what a person said, with its
/// age.

void TellKnockOut(TimedRun& run);          // whether it is one: to desks that have a database of their own
void AskForWords(TimedRun& run);           // of the others, who answer with all that they have
void TellDecision(TimedRun& run, int bib); // that counts for a boat, or that none does
bool TellAll(TimedRun& run);               // false when the database refused to be read first
bool RestoreTimes(TimedRun& run);          // that were measured here, and which the results lack
