#pragma once
#include <QString>

/// A race time in one integer: above 0 milliseconds, 0 no time, below 0 a status. A status is a class (a multiple of
/// 100) less a sub-number: -502 is the second kind of "Abd".
enum Chrono : int {
    ChronoNone = 0,
    ChronoFixedStart = -200,
    ChronoFall = -300,
    ChronoNotQualified = -400,
    ChronoAbandon = -500,
    ChronoAbsent = -600,
    ChronoCapsized = -700,
    ChronoDisqualified = -800,
    ChronoOut = -900,
    ChronoEmpty = -10000
};

int GetChronoClass(int chrono);     // 1 for a time, 0 for none, else a multiple of 100
int GetChronoSubNumber(int chrono); // of a time, the time itself
int GetChronoOrder(int chrono);     // its class's place in a ranking: times first, no time last

/// Ascending order: times, then the statuses from "Des" to "Out", last no time, "Chute" and "FxDp".
int CompareChrono(int a, int b);
int CompareChronoOk0(int a, int b); // the same where 0 is a valid time, and so the first

/// Formats such as "[P10]%2hh%2m:%2s.%2f": the number between brackets is the precision in milliseconds, which reading
/// follows; "%en" asks for the English codes; "%ok0", "%vide0" and "%-nt" say what no time looks like.
QString FormatChrono(int chrono, const QString& format);
int ParseChrono(const QString& text, const QString& format); // a typed time or status word; 0 when it is neither
int ParseLooseChrono(const QString& text);                   // pasted lists: "1:02.5", "1h02m03.45", "Abd"

int GetFormatPrecision(const QString& format);
int RoundToStep(int time, int step); // to the nearest multiple, halves upwards
