#pragma once
#include "results/Progress.h"
#include "ui/Window.h"

/// Asks before a race whose results may still change is drawn from: a final and a challenge do not follow them. A run of 0
/// is the whole race.
inline bool AgreesToProvisional(QWidget* owner, const CSqlTableChrono& results, int run = 0)
{
    const QString progress = DescribeProgress(results, run);
    return !progress.startsWith("Provisoire") ||
           Ask(owner, progress + ".\nVoulez-vous continuer ?", "Résultats provisoires");
}
