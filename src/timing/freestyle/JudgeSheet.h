#pragma once
#include <QStringList>
#include <span>

/// The figures of a ride and the marks that a judge can give each of them, for adding up a note.

struct FigureMark {
    const char* name;
    int bonus = 0; // 0: it is worth its figure
};
std::span<const FigureMark> GetMarks();

struct RideFigure {
    const char* name;
    int value;
    QStringList without = {}; // marks that do not apply

    bool Takes(const FigureMark& mark) const { return !without.contains(mark.name); }
    int PointsFor(const FigureMark& mark) const { return mark.bonus ? mark.bonus : value; }
};
std::span<const RideFigure> GetFigures();

/// The number behind a key such as "_J" in the name of a note's column, "Notation_C1_M2_J3"; "1" without one.
QString NumberInName(const QString& column, const QString& key);
