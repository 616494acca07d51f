#pragma once

/// From times of day to race times, all in milliseconds. A precision is 1, 10, 100 or 1000.

inline constexpr int millisecondsPerDay = 24 * 3600 * 1000;

int TimeBetween(int from, int to); // more than 12 h backwards is across midnight

// 0 unless both are times, and the second is the later one.
int NetTime(int start, int finish, int precision);    // cut; any other precision means hundredths
int SplitTime(int start, int passage, int precision); // cut to hundredths, then rounded

int RunResult(int start, int finish, int precision); // the net time, or the status that one of them holds
bool EndsRun(int finish);                            // a status that stands for a finish
