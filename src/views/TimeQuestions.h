#pragma once
#include "data/values/StatusText.h"
#include "results/SqlTableChrono.h"
#include "timing/race/RaceDesk.h"
#include "ui/Window.h"

inline void TellDropped(RaceDesk& desk, int bib, const QString& text)
{
    desk.ShowLine(
        QString("Dossard %1 : « %2 » n'a pas été validé, rien n'est enregistré").arg(bib).arg(text), LogKind::Error);
}

/// Asks about a typed time that no boat can have. True when it is meant.
inline bool IsMeant(QWidget* owner, int bib, int time, const QString& typed, const CSqlTableChrono& results)
{
    return IsLikelyTime(time, typed, results.activity) ||
           Ask(owner,
               QString("Dossard %1 : un temps de %2 ?")
                   .arg(bib)
                   .arg(FormatChrono(time, results.GetTimeColumnFormat())));
}

/// Asks whether a stored time or status gives way to another, or to none.
inline bool IsToBeReplaced(QWidget* owner, int bib, int before, int now, const CSqlTableChrono& results)
{
    const auto shown = [&](int time) { return FormatChrono(time, results.GetTimeColumnFormat()); };
    return Ask(owner,
        QString("Dossard %1 : %2 ").arg(bib).arg(shown(before)) +
            (now == ChronoNone ? "est effacé." : "devient " + shown(now) + ".") + "\n\nConfirmez vous le changement?");
}
