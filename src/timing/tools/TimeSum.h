#pragma once
#include <array>
#include <QString>

/// A start, a finish and the time between them, as texts. Any one of them follows from the two others.
struct TimeSum {
    enum Term { Start, Finish, Time };
    std::array<QString, 3> texts;

    /// Rewrites the two others in the format, and this one from them: empty when they leave no answer.
    void Solve(Term unknown, const QString& format);
};
