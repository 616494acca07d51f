#pragma once
#include "results/SqlTableChrono.h"

/// Penalties at the gates of a slalom, in seconds: 0, 2 or 50, and null for a gate that is not judged yet. The database
/// keeps those of a run as one character per gate, '0', '2', '5' or a blank; in a team race, per boat within each gate.

inline constexpr int gateTouched = 2, gateMissed = 50;

// ---- The text

std::optional<int> PenaltyOf(QChar character); // none: not judged
QChar PenaltyCharacter(std::optional<int> seconds);

/// Else only totals are given: each stands at the first gates that make it, whichever were touched.
bool IsGateByGate(const CBase& base);

// ---- On the results of a race. Setters answer the row and what stood there; row -1: no such bib

struct Replaced {
    int row = -1;
    int before = 0; // a gate that was not judged: -1
};
Replaced SetGatePenalty(CSqlTableChrono& results, int bib, int column, int seconds); // below 0: not judged
int SetPenaltyText(CSqlTableChrono& results, int bib, int run, const QString& text); // the row, or -1
QString GetPenaltyText(CSqlTableChrono& results, int run, int row);                  // and stores it in Penalite<run>
int GetRunPenalty(const CSqlTableChrono& results, int run, int row); // a gate that is not judged counts 0

int GetGateColumnIndex(const CSqlTableChrono& results, int run, int gate); // run below 0: the current one
int GetColumnGate(const CSqlTableChrono& results, int column);             // of PenaM2-14: 14

// ---- For the table itself

/// Where the penalties of one run stand, looked up once for all rows.
struct PenaltyColumns {
    PenaltyColumns(const CSqlTableChrono& results, int run);
    int text, total;
    std::vector<int> gates;
    std::vector<int> judged; // a cell for each character of the text: the gates, or each boat of a team at each gate
};
void AddPenaltyColumns(CSqlTableChrono& results);
void ParsePenalties(CSqlTableChrono& results, int run); // gate by gate; the sums come with the run times
int SumPenalties(CSqlTableChrono& results, int row, const PenaltyColumns& columns); // -1 while a gate is not judged
