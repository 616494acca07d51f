#pragma once
#include "timing/steps/Change.h"

/// One impulse for several boats, and starts that no impulse gave. Those that answer a bool say false only when the
/// database refused; what else stands in their way the operator is told.

std::optional<SequenceReference> GetReference(
    TimedRun& run, Channel channel, int seq, SequenceReference::Purpose purpose);

bool Duplicate(TimedRun& run, Channel channel, int seq); // once, without a bib
bool DuplicateSeries(TimedRun& run, Channel channel, const SequenceReference& chosen, int firstBib, qint64 count);
void ShareCommonStart(TimedRun& run, Change& change, const Sequence& row); // a second row, for the other lane

/// A wave may start again, when some of it have a result; or the second wave has a bib too many. Empty: nothing to ask.
QString GetRestartQuestion(TimedRun& run, const SequenceReference& chosen, int firstBib, int lastBib);
QString GetSameGunQuestion(TimedRun& run, const SequenceReference& chosen, int firstBib, int lastBib);
bool MassStart(TimedRun& run, const SequenceReference& chosen, int firstBib, int lastBib, bool withFormerResults);
bool ChangeMassStart(TimedRun& run, int oldTime, int newTime);
std::optional<Sequence> FindGun(TimedRun& run, int seq); // none: no other boat has started with it
bool MoveWave(TimedRun& run, Change& change, int oldTime, int newTime);
bool GenerateTheoreticalStarts(TimedRun& run, const SequenceReference& chosen, int firstBib, int lastBib);
