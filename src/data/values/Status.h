#pragma once
#include "data/values/Chrono.h"

/// All that the program calls a status, in the order in which it is offered. A new one is a row here, and a value of the
/// enumeration if the code has to name it.
struct Status {
    int value;           // its class
    const char* word;    // "Abd", in place of a time
    const char* english; // the same where the format asks for it
    bool hasKinds;       // "Abd-2" is read as one
    int order;           // its place in a ranking; times have the first, 8 is free
    const char* name;    // where it is chosen; "" when it never is
    const char* state;   // in the federation's files; "", as the next, for what is no outcome of a run
    const char* heading; // of its boats in a printed result

    constexpr bool IsOutcome() const { return *state; }
};

inline constexpr int lastInRanking = 100;
inline constexpr Status statuses[] = {
    {ChronoNotQualified, "Nq", "NQ", true, 9, "Non Qualifié", "", ""},
    {ChronoAbsent, "Abs", "DNS", true, 12, "Absent", "NP", "NON PARTI"},
    {ChronoCapsized, "Des", "DES", true, 2, "Dessalé", "DE", "DESSALE"},
    {ChronoAbandon, "Abd", "DNF", true, 10, "Abandon", "AB", "ABANDONS"},
    {ChronoDisqualified, "Dsq", "DSQ", true, 11, "Disqualifié", "DI", "DISQUALIFIES"},
    {ChronoOut, "Out", "OUT", true, 13, "", "", ""},
    {-1000, "El1", "OUT1", false, 7, "", "", ""},
    {-2000, "El2", "OUT2", false, 6, "", "", ""},
    {-3000, "El3", "OUT3", false, 5, "", "", ""},
    {-4000, "El4", "OUT4", false, 4, "", "", ""},
    {-5000, "El5", "OUT5", false, 3, "", "", ""},
    {ChronoEmpty, "", "", false, 14, "", "", ""},
    {ChronoFall, "Chute", "", false, lastInRanking, "", "", ""},
    {ChronoFixedStart, "FxDp", "", false, lastInRanking, "", "", ""},
};

constexpr const Status* FindStatus(int value) // null when there is none
{
    for (const Status& status : statuses)
        if (status.value == value) return &status;
    return nullptr;
}
