#pragma once
#include "timing/run/TimedRun.h"

/// The bib boxes. An impulse takes what its box holds, and the box then proposes the boat that is expected next: as if
/// the impulses that wait were stored already.

void TakeBib(TimedRun& run, Impulse& impulse);

void ProposeBib(TimedRun& run, Channel channel); // not the start; a box keeps what it holds
void FillEmptyBoxes(TimedRun& run); // else an impulse has no bib, and each later one that of the boat before

/// The expected boat of whose bib this is only the beginning: "1" may still become 12 once boat 1 has passed.
QString FindBegunBib(TimedRun& run, Channel channel, const QString& text);
bool TakeOutOfBox(TimedRun& run, Channel channel, const QString& bib); // false: it held another

// Into the list, and into its box when that is empty.
void ReturnToRemaining(TimedRun& run, const QString& bib);
void EnterCourse(TimedRun& run, const Sequence& start);

// Out of the list, and out of the box that offers the list.
void LeaveRemaining(TimedRun& run, const QString& bib);
void LeaveCourse(TimedRun& run, const QString& bib);
void LeavePoint(TimedRun& run, Channel channel, const QString& bib); // it has passed there

void ClearHiddenBoxes(TimedRun& run); // of a mode that is off: nobody would see whose time an impulse becomes
void DropProposals(TimedRun& run);    // but not the start: the next boat is whatever is typed

/// "12, 15, 3" is "12" and "15, 3".
struct BibsOfFinish {
    QString first, rest;
};
BibsOfFinish SplitBibs(const QString& text);
