#pragma once
#include "data/Base.h"

/// When the boats of the current race start: run by run, the first start of each category and the interval between two.
struct RunStarts {
    int listType = 0;       // of a later run: 0 as the first, 1 from its last to its best result, 2 another
    bool closesGaps = true; // bibs that no boat wears take no start
    CSqlTable categories;   // Code_critere, Heure_depart, Duree_inter_depart, and what follows from the registrations:
                            // Inscrit, MinDossard, MaxDossard, VideDossard, Heure_fin
};

std::vector<RunStarts> LoadStarts(CBase& base); // none for freestyle, whose heats have their own

/// Works out the ends from the row `first` on, and moves the starts that would overlap.
void Recalculate(RunStarts& run, int first = 0);
void CloseUpStarts(RunStarts& run, int from); // each later category starts as soon as the one before it has ended
void CopyInterval(RunStarts& run, int from);  // to all later categories

/// Stores the settings, and the start ranks and times that follow for every boat: all, or answering false, nothing.
bool SaveStarts(CBase& base, const std::vector<RunStarts>& runs, bool reversesPreviousRound);

bool ReversesPreviousRound(CBase& base);        // as it was saved; until then, whether there is such a round
int CountWithoutCategory(const RunStarts& run); // boats, which get no start time
bool HasStartTimes(CBase& base);
