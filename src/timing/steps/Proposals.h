#pragma once
#include "timing/run/TimedRun.h"

/// The bib boxes. Each proposes the first boat of its order that has not passed yet, as if the impulses that wait were
/// stored already, until a person types there. An impulse takes what its box holds.

void ProposeBibs(TimedRun& run); // whenever the lists, a light or a mode have changed
void TakeBib(TimedRun& run, Impulse& impulse);

// Who is expected, besides these. In lanes nobody is where the operator types who comes.
QString FindNext(TimedRun& run, Channel channel, const QStringList& others = {});
QString NextToStart(TimedRun& run, const QStringList& others = {});

/// The expected boat of whose bib this is only the beginning: "1" may become 12, though boat 1 is expected too.
QString FindBegunBib(TimedRun& run, Channel channel, const QString& text);

/// What was typed into a box behind the bib of a boat that has passed meanwhile, when it is the next bib: "13" behind "12",
/// or after a pause "2" behind "1" rather than 12. Else nothing.
QString FindNextTyped(TimedRun& run, Channel channel, const QString& text, bool hasPaused);

/// When several boats have passed while a bib was typed, it is the first one's, and what is typed next the second's.
bool AwaitsNextBib(const TimedRun& run, Channel channel);
void GiveTypedBib(TimedRun& run, Channel channel);

bool IsWholeBib(const TimedRun& run, const QString& text);                // no other boat has a bib that begins so
bool IsEntered(const TimedRun& run, const QString& bib);                  // a boat or an opener
bool BeginsAnyBib(const TimedRun& run, const QString& text);              // or is a whole one
bool CanBeBib(const TimedRun& run, Channel channel, const QString& text); // as much of it as was typed
bool TakeOutOfBox(TimedRun& run, Channel channel, const QString& bib);    // false: it held another

void ReturnToRemaining(TimedRun& run, const QString& bib);

// Out of the list, and out of any box that holds it.
void LeaveRemaining(TimedRun& run, const QString& bib);
void LeaveCourse(TimedRun& run, const QString& bib);

/// "12, 15, 3" is "12" and "15, 3".
struct BibsOfFinish {
    QString first, rest;
};
BibsOfFinish SplitBibs(const QString& text);
