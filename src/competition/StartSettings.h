#pragma once
#include "data/Base.h"

/// When the boats of the current race start: run by run, the first start of each category and the interval between two.
struct RunStarts {
    int listType = 0;       // of a later run: 0 as the first, 1 from its last to its best result, 2 another
    bool closesGaps = true; // bibs that no boat wears take no start
    CSqlTable categories;   // Code_critere, Heure_depart, Duree_inter_depart, and what follows from the registrations:
                            // Inscrit, MinDossard, MaxDossard, VideDossard, Heure_fin; "Former" is the start before
                            // the change, "Proposed" tells of one that was never stored
    int typedRow = -1;      // whose hour, or interval, was changed last
    std::vector<int> hoursBeforeTyping;
    std::vector<std::function<void(RunStarts& run)>> changes; // see Change
};

std::vector<RunStarts> LoadStarts(CBase& base);      // none for freestyle, whose heats have their own
std::vector<RunStarts> LoadStartsAgain(CBase& base); // after what another desk has stored; none: they cannot be read

/// Changes a run, or the row of a category, so that the same can be done to one that was loaded again.
void Change(RunStarts& run, const std::function<void(RunStarts& run)>& change);
void ChangeRow(RunStarts& run, int row, const std::function<void(RunStarts& run, int row)>& change);
void RepeatChanges(const std::vector<RunStarts>& changed, std::vector<RunStarts>& runs);

/// After a change. Of one row, or of all from there on: the later ones make room, see MakeRoom.
void Recalculate(RunStarts& run, int row);
void RecalculateFrom(RunStarts& run, int row);
void RecalculateTyped(RunStarts& run, int row); // again in the same row: from the hours before the first time
void CloseUpStarts(RunStarts& run, int from);   // each lower one that does not start before it follows the one above
void CopyInterval(RunStarts& run, int from);    // to all lower categories

/// Who comes late starts behind the others of his category, and perhaps together with the next one: it makes room in the
/// runs that have not begun. Answers the categories for which it had to.
QStringList MakeRoomForLate(CBase& base, std::vector<RunStarts>& runs);

/// For whoever has moved boats to other categories: where that room is made. Empty when none is needed.
QString AdviseRoom(CBase& base);

/// Stores the settings, and the start ranks and times that follow for every boat: all, or answering false, nothing.
bool SaveStarts(CBase& base, const std::vector<RunStarts>& runs, bool reversesPreviousRound);

/// Runs what may change the categories of registered boats, in one transaction: all or nothing. A category that had no boats
/// before takes over the hour of those that they come from: several follow each other, and later ones make room. A boat
/// whose code changes is entered in `formerCodes` by then.
bool KeepStarts(CBase& base, const std::function<bool()>& change, const QHash<QString, QString>& formerCodes = {});

bool HasPreviousRound(CBase& base);             // whose places can be reversed: in finals
bool ReversesPreviousRound(CBase& base);        // as it was saved; until then, after a qualification
int CountWithoutCategory(const RunStarts& run); // boats, which get no start time
QStringList ListWithoutStart(CBase& base);      // categories whose hour is only proposed, while others have theirs
bool HasStartTimes(CBase& base);
