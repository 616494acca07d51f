#pragma once
#include "data/values/Chrono.h"
#include "ui/Window.h"

/// Asks about a typed time that no boat can make: it may be the first digits of one. True when it is meant.
inline bool IsMeant(QWidget* owner, int bib, int time, const QString& format)
{
    constexpr int quickest = 10000;
    return time <= 0 || time >= quickest ||
           Ask(owner, QString("Dossard %1 : un temps de %2 ?").arg(bib).arg(FormatChrono(time, format)));
}
