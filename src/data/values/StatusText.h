#pragma once
#include <optional>
#include <QString>

/// What people type for a run: a status or the beginning of one, "ab" for "Abs", else a time, which gets its format.
QString CompleteStatusText(const QString& text, const QString& format);

/// The same as a value, cut to the precision of the format; 0 for an empty text. None for what is neither, and for what
/// may be two times: "100,20" where minutes come first.
std::optional<int> ReadTypedTime(const QString& text, const QString& format);

/// The same in a spreadsheet, where a number is one of seconds: "125,4" is 2:05.4, and "95" has lost its ",00".
std::optional<int> ReadPastedTime(const QString& text, const QString& format);

/// The same for an editor that completes its text: what was typed there, unless another text was chosen from its list.
std::optional<int> ReadEditedTime(const QString& text, const QString& typed, const QString& format);

/// Whether a typed time has a ' or a " elsewhere than a stopwatch: 1'35"31, 1h04'20, 95"31. On a French keyboard they are
/// 4 and 3 without Shift.
bool HasStrayMark(const QString& typed);

/// "« x12 » n'a pas été validé, rien n'est enregistré", or which two times it may be.
QString DescribeDropped(const QString& text, const QString& format);

/// Whether a boat can have it. One under two thirds of the best of the others, if there is any, may lack a digit: "1353"
/// for 1:35.3. But once it is accepted it is the best, on a short course. "15h16:40" is an hour of the day, "140231" for
/// 14:02.31 makes hours where only tenths are timed, and "1.08.45" of a marathon may be 1h08:45. "1435,31", three times
/// the slowest of the others, has a 4 for its '; and "11204", the first time of a marathon, may be 1h12:04.
bool IsLikelyTime(int time, const QString& typed, const QString& activity, int bestOfOthers, int slowestOfOthers = 0);

/// A time for a question about it, where "12.35" might be taken for minutes: "12,35 s", "2 min 05,31 s".
QString InUnits(int time);
