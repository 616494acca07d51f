#pragma once
#include "competition/GivenBibs.h"
#include "ui/Window.h"

/// In which runs the boats had the bibs already that they are about to get, as the user says: a "Non" is also for the runs
/// before. None: Escape, and nothing is stored.
inline std::optional<std::set<int>> AskForFormerWearers(QWidget* owner, const GivenBibs& given)
{
    std::set<int> runs;
    for (const auto& [run, question] : given.GetQuestions()) {
        const auto isTheirs = AskOrCancel(owner, question, "Information Dossard");
        if (!isTheirs) return {};
        if (!*isTheirs) break;
        runs.insert(run);
    }
    return runs;
}
