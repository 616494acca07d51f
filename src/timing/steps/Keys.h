#pragma once
#include "timing/run/TimedRun.h"

/// A key may be pressed for a boat that the device has heard as well, or of which it tells later: a receiver keeps what it
/// got no answer to. The hour of the device counts, neither impulse is lost, and the next boat stays in its box.

/// The impulse, or the key, that was for the same passage.
std::optional<Sequence> FindSamePassage(TimedRun& run, const Sequence& row);
void ShareBib(TimedRun& run, Impulse& impulse, const Sequence& known);

bool HasKey(TimedRun& run, const Sequence& row); // pressed before the device told this
