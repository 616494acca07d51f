#pragma once
#include "results/SqlTableChrono.h"
#include <span>

/// Freestyle judged as a series of courses, each of several runs noted by several judges. The scores stand in columns such
/// as Notation_C1_M2_J3 (a note), Notation_C1_M2, Notation_C1 and Notation, each score with its place in ..._Clt.

QString ScoreName(int course, int run = 0, int judge = 0); // of its column; 0 stands for all of them together

/// The sum of the `best` highest values, or of all when `best` is 0; none when one of those needed is missing.
std::optional<double> SumOfBest(std::span<const std::optional<double>> values, int best);

/// The settings of a competition: one row a course, with Nb_manche, Nb_juge, Type_clt_manche, Type_clt_course and
/// Qualification ("Q": left out of the total).
void ComputeNotation(CSqlTableChrono& results, const CSqlTable& settings, const QString& noteFormat, CBase& race);

// Of one boat, in this order; false without the column of the score
bool ComputeRunScore(CSqlTableChrono& results, int row, int course, int run, int nbJudges, int best);
bool ComputeCourseScore(CSqlTableChrono& results, int row, int course, int nbRuns, int best);
bool ComputeTotalScore(CSqlTableChrono& results, int row, const CSqlTable& settings, int best);

struct ScoreGroup {
    QString category{}, sex{}; // empty, "T" or "A": everybody
    int tieBreak = -1;         // the column that parts equal scores, as in FreestyleScore
    double tolerance = 0.001;
    bool ascending = false;
};
void RankScoresInGroup(CSqlTableChrono& results, int place, int score, const ScoreGroup& group);

// 0: the total, and that of the course
bool RankNotation(CSqlTableChrono& results, int course = 0, int run = 0, const ScoreGroup& group = {});
