#pragma once
#include "data/Base.h"

/// What each judge gave to one boat in one run of a freestyle, figure by figure.
struct RunDetail {
    /// A figure or a bonus. It earns its points on each side where it was seen.
    struct Move {
        int code;
        QString label;
        std::optional<int> points = {};
    };
    struct Sides {
        bool left = false, right = false;
    };
    struct Judge {
        QHash<std::pair<int, int>, Sides> marks; // by figure and bonus; bonus 0 is the figure itself
        int entryMove = 0, fluidity = 0;
        std::optional<int> showBonus;
        double total = 0;
    };

    RunDetail() = default;
    RunDetail(CBase& base, const QString& boat, int phase, int run);

    qint64 TotalOf(const Judge& judge, const Move& figure) const;

    std::vector<Move> figures, bonuses; // by label; the organiser's bonus comes last, and has no points
    std::vector<Judge> judges;
    bool isJudged = false; // else it is a form to write on
};
