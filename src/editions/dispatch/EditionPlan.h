#pragma once
#include <optional>
#include <QStringList>
#include <vector>

/// What the code of a report asks for, told from the words in it: what is made, what the user is asked first, and what
/// happens to the boats on the way.
struct EditionPlan {
    enum Output {
        Nothing,
        Participants,
        StartList,
        RegroupedStartList,
        RaceResult,
        RunResult,
        CompleteResult,
        CompleteResultV2,
        TwoSheets,
        TenSheets,
        ClubPoints,
        ClubStandings,
        Handhelds,
        TimingDevice,
        FreestyleParticipants,
        FreestyleStartList,
        FreestyleRegroupedStartList,
        FreestyleResult,
        FreestyleJudgesDetail,
    };
    enum Prompt { Criteria, Run, Phase, FreestyleRun, Boat };
    enum Step {
        OfRun = 1,             // only the boats that start in its run or phase, where others take every boat
        DropNonStarters = 2,   // those that started in no run
        DropUntimed = 4,       // those of which its run knows nothing yet
        FillBibs = 8,          // an empty row for each bib that nobody wears
        CopyCategory = 16,     // into such rows
        AddQualification = 32, // the boats that did not reach the final
        StoreRanking = 64,
        WarnObsolete = 128,
        SelectLast = 256, // points, and what counts in a category, are those of the race, whichever boats are printed
    };

    Output output = Nothing;
    std::vector<Prompt> prompts = {}; // in their order
    int steps = 0;
    static constexpr int lastRun = 99;
    int run = 0; // or phase, unless one is asked for; 0: the current one

    bool Has(Step step) const { return steps & step; }
    bool operator==(const EditionPlan&) const = default;
};

EditionPlan PlanSlalomEdition(const QString& code, bool isFinal); // of a challenge too
EditionPlan PlanLongDistanceEdition(const QString& code);
EditionPlan PlanFreestyleEdition(const QString& code);

/// A code with "_ARV_" names a template of the report language.
struct TemplatePlan {
    QString file;
    QStringList parameters = {};
    bool isChallenge = false; // it finds the boats in the table CHRONO, and runs in a transaction

    bool operator==(const TemplatePlan&) const = default;
};
std::optional<TemplatePlan> PlanTemplateEdition(const QString& code);
