#pragma once
#include "timing/windows/tools/FloatingBar.h"
#include "ui/Banner.h"

/// Shows the best opener of the run, the base time, and within which time each medal is won.
class CToolBarOuvreur : public FloatingBar {
public:
    CToolBarOuvreur(CBase& base, QWidget* parent); // the timing's own, whose openers and medals are loaded
    void Refresh();

private:
    struct MedalColumn {
        CLabel label, bound, limit;
    };
    void PlaceOuvreur();
    void PlaceMedals();

    CBase& base;
    QWidget content;
    QHBoxLayout line;
    QGridLayout table;
    CLabel ouvreur, handicap, time, baseTime;
    std::array<MedalColumn, 6> columns;
};
