#pragma once
#include "results/SqlTableChrono.h"
#include "timing/freestyle/JudgingSettings.h"

/// A judge's note; without a judge the score of the run, without a run the total of the level.
struct ScoreKey {
    int level, run = 0, judge = 0;
};

/// The results of a freestyle with its notes and scores as they are stored. Course c of the notation (results/Notation.h)
/// is the c-th level held. Totals come from the tables of the heats, which reports and exchange files use, and so does
/// the note of a judge who came with a file.
class NotationTable : public CSqlTableChrono {
public:
    /// The boats that have a place at a level, whose heats it draws, in start order. For one that is not held: the last
    /// level that has notes, else the first. Without levels there are no rows.
    void ReadLevel(CBase& race, int wanted);
    void ReadEveryBoat(CBase& race); // draws nothing

    JudgingSettings settings;
    int level = 0; // that was read

    int CourseOf(int heatLevel) const { return int(levels.indexOf(heatLevel)) + 1; } // 0: it is not held
    int ColumnOf(const ScoreKey& key) const;
    std::optional<double> GetScore(int row, const ScoreKey& key) const;
    void SetScore(int row, const ScoreKey& key, std::optional<double> score);

    LevelRule RuleOf(int row, int heatLevel) const;
    int RunsOf(int row, int heatLevel) const;
    bool IsAbsent(int row) const; // at the level that was read

private:
    void ReadSettings(CBase& race);
    CSqlTable DescribeCourses() const;
    void ReadScores();
    void ReadStored(const QString& query);
    void RankOverCategories();

    QList<int> levels;
};
