#pragma once
#include "competition/GivenBibs.h"
#include "ui/Window.h"

/// Which of the boats had the bibs already that they are about to get, run by run, as the user says. None: Escape, and
/// nothing is stored.
inline std::optional<GivenBibs::RanWith> AskForFormerWearers(QWidget* owner, const GivenBibs& given)
{
    GivenBibs::RanWith ranWith;
    std::vector<GivenBibs::Question> questions = given.GetQuestions();
    for (size_t next = 0; next < questions.size();) {
        const auto [about, text, each] = questions[next++];
        switch (Choose(owner, text, "Information Dossard", each.empty() ? "" : "&Un par un")) {
        case Answer::Yes: ranWith.insert(about.begin(), about.end()); break;
        case Answer::No: break;
        case Answer::Other: questions.insert(questions.begin() + next, each.begin(), each.end()); break;
        case Answer::Cancelled: return {};
        }
    }
    return ranWith;
}
