#pragma once
#include "data/Base.h"
#include "results/HeatLevels.h"

/// How a freestyle competition is judged: by how many judges, over which levels, and how each category rides them.

struct LevelRule {
    enum Result {
        BestRun,  // "1M"
        BestTwo,  // "2M"
        KnockOut, // "MS", in a final: its total is typed
        Skipped   // the category goes straight to the next level
    };
    QString category;
    int level = firstLevel;
    int runs = 2, boatsPerHeat = 5, qualified = 5; // a final takes them from the level before it
    Result result = BestRun;

    bool operator==(const LevelRule&) const = default;
};

struct JudgingSettings {
    static constexpr int mostJudges = 10, mostRuns = 20;
    int nbJudges = 3;
    std::vector<LevelRule> rules;
    QMap<int, QString> labels; // of the levels, as the user named them

    QList<int> Levels() const;                                  // those held, from the first to the final
    LevelRule RuleOf(const QString& category, int level) const; // Skipped without one
    int RunsOf(const QString& category, int level) const;       // 0: it does not ride there
    int RunsAt(int level) const;                                // of the category that has most
    QString LabelOf(int level) const;
};

// All on the current competition
JudgingSettings ReadJudgingSettings(CBase& base);
QList<int> ReadNotedLevels(CBase& base);
bool RenameLevel(CBase& base, int level, const QString& label);

/// A rule for every category at each of the six levels, to choose from: the stored one, else the usual one.
std::vector<LevelRule> ProposeRules(CBase& base, const JudgingSettings& stored);

/// Writes what differs from the stored settings. Settings that cannot be ridden, or would part notes from their level,
/// run or judge, are refused, and the user is told why; so are those that were made from `shown` when another station has
/// stored others since.
bool SaveJudgingSettings(CBase& base, const JudgingSettings& wanted, const std::optional<JudgingSettings>& shown = {});

/// Whether totals that are stored were reckoned by rules that no longer hold.
bool OutdatesTotals(CBase& base, const JudgingSettings& before, const JudgingSettings& now);
