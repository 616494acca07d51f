#pragma once
#include "timing/steps/Change.h"

/// A key may be pressed for a boat that the device has heard as well, or of which it tells later: a receiver keeps what it
/// got no answer to. The hour of the device counts, unless a person has typed quite another one; neither impulse is lost,
/// and the next boat stays in its box.

/// The impulse, or the key, that was for the same passage.
std::optional<Sequence> FindSamePassage(TimedRun& run, const Sequence& row);
void ShareBib(TimedRun& run, Impulse& impulse, const Sequence& known);
bool TakeOverKey(TimedRun& run, Change& change, const Impulse& impulse); // true when its boats keep that row

bool HasKey(TimedRun& run, const Sequence& row); // pressed before the device told this
