#pragma once
#include "results/SqlTableChrono.h"
#include <span>

/// Points that a race gives to the boats of official categories: permille behind a base time, scaled so that they agree
/// with the points that the boats held before it. 0 is the best.

// ---- The rules, on seconds and points

/// The time of a boat of 0 points, as the first `count` finishers tell it, without the `dropped` ones farthest from their
/// mean. None when there are fewer.
std::optional<double> ReferenceTime(std::span<const double> references, int count, int dropped);

struct PointsPair {
    double held, raw;
};
std::optional<double> CorrectionCoefficient(std::span<const PointsPair> boats, double mostApart);

// ---- On the results of a race

void ComputeRacePoints(CSqlTableChrono& results, bool showMessages = true); // @POINT_COURSE, by the table Type
int GetCalcMethod(const CSqlTableChrono& results); // 1: one base time for all, 2: one for each boat class, -1: none
int CountRowsWithTime(const CSqlTableChrono& results);
QString FormatPointsValue(std::optional<double> value); // "*" without one

/// Point_course of a freestyle race. Its method 1 also leaves the corrected time in TS and the gap in N; its method 2 goes
/// by Cltc, from A points for the winner of a category down in equal steps.
void ComputeFreestylePoints(CSqlTableChrono& results);
