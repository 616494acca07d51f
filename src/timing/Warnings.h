#pragma once
#include "data/OpenDatabase.h"
#include "results/TimedBibs.h"

/// The first warnings, one a line, and how many more there are: a box that fits a laptop's screen even if each is wrapped.
inline QString Abridged(const QStringList& warnings)
{
    constexpr int most = 12;
    const QString more = warnings.size() > most ? QString("\n... et %1 autre(s)").arg(warnings.size() - most) : "";
    return warnings.mid(0, most).join('\n') + more;
}

/// "13 à 99, 101"
inline QString RangesOf(const std::vector<int>& numbers)
{
    QStringList ranges;
    for (size_t first = 0, end; first < numbers.size(); first = end) {
        for (end = first + 1; end < numbers.size() && numbers[end] == numbers[end - 1] + 1;) ++end;
        ranges << QString::number(numbers[first]);
        if (end - first > 1) ranges.last() += QString(" à %1").arg(numbers[end - 1]);
    }
    return ranges.join(", ");
}

/// Of a window that could not read all of its run.
inline QString DescribeNotOpened(const CBase& base) { return DescribeFailure(base, "La manche n'est pas ouverte"); }

/// What its new start has done to the penalties of a boat: so many seconds count no more, or again.
inline QString RestartLine(int bib, bool isTrue, int seconds)
{
    const QString line = isTrue ? "Dossard %1 repart : ses pénalités (%2) ne comptent plus"
                                : "Dossard %1 n'est pas reparti : ses pénalités (%2) comptent de nouveau";
    return line.arg(ShownBib(bib)).arg(seconds);
}
