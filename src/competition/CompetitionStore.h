#pragma once
#include "data/Base.h"

/// A competition as its dialogs edit it: the current records of the tables Evenement and Epreuve, and the loaded rows of
/// its runs, their categories and its officials.

void StartCompetition(CBase& base, const QString& activity, const QString& label); // an empty one
void SetNbRuns(CBase& base, int count); // the loaded runs follow; not the heat levels of a freestyle
bool StoreCompetition(CBase& base);     // a new one gets its numbers; false: nothing was written

/// Stores what was changed since it was `before`, and the number of runs that follows. All else stays as another desk may
/// have stored it meanwhile.
bool StoreChanges(CBase& base, const CBase& before);

/// Reads the current competition as it is stored now. False: the database does not answer, or it is gone, and the user
/// was told.
bool ReadAgain(CBase& base);

/// Boats with a time in a run, or a penalty at a gate, that the race as it is edited has no more.
int CountLeftOut(const CBase& base);

/// The times of the race were taken with fewer decimals than this precision of its options: the others are zeros, until
/// those that have impulses are reckoned again.
bool LacksDecimals(const CBase& base, int precision);

/// The penalties of a run have a mark for each gate, or for each boat of a team there. When marks are added, boats that were
/// judged gate by gate will lack them; totals that were given stay whole.
int GetNbMarks(const CBase& base);
int CountLacking(const CBase& base, int nbMarksBefore); // before the options are set
bool KeepTotals(CBase& base, int nbMarksBefore);

/// What to tell the user when a competition does not have this run; empty when it has.
QString DescribeMissingRun(CBase& base, int competition, int run);

/// The same when the type of the current competition is none of those that the federation ranks.
QString DescribeUnranked(CBase& base);

void LoadTypes(CBase& base, const QString& level); // of competitions of the current activity, into the table Type

/// The options of a race and of a challenge, each counted from 0. Get answers what is in force, for a new competition what
/// is usual. Set leaves the column of an unchanged option as it is: it may say more than an option can.
struct RaceOptions {
    int penalties;  // all at once, gate by gate
    int categories; // by boat type, by type and age, others
    int groups;     // they start in groups, they do not
    int precision;  // seconds, tenths, hundredths
    int total;      // the sum of the runs, the best one
    bool operator==(const RaceOptions&) const = default;
};
RaceOptions GetRaceOptions(const CBase& base);
void SetRaceOptions(CBase& base, const RaceOptions& options);

struct ChallengeOptions {
    enum Kind { Combined, Challenge };
    int categories; // with ages, without
    int kind;
    int sum; // of times, of points
};
ChallengeOptions GetChallengeOptions(const CBase& base);
void SetChallengeOptions(CBase& base, const ChallengeOptions& options); // and what marks a new one as a challenge
