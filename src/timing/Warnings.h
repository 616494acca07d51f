#pragma once
#include <QStringList>

/// The first warnings, one a line, and how many more there are: a box that fits a laptop's screen even if each is wrapped.
inline QString Abridged(const QStringList& warnings)
{
    constexpr int most = 12;
    const QString more = warnings.size() > most ? QString("\n... et %1 autre(s)").arg(warnings.size() - most) : "";
    return warnings.mid(0, most).join('\n') + more;
}
