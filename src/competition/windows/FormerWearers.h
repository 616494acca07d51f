#pragma once
#include "competition/GivenBibs.h"
#include "ui/Window.h"

/// Of which the user says yes, together or one by one. None: Escape, and nothing is stored.
template <typename Question> auto AskOneByOne(QWidget* owner, std::vector<Question> questions, const QString& caption)
{
    std::optional<decltype(Question::about)> agreed(std::in_place);
    for (size_t next = 0; next < questions.size();) {
        const auto [about, text, each] = questions[next++];
        switch (Choose(owner, text, caption, each.empty() ? "" : "&Un par un")) {
        case Answer::Yes: agreed->insert(about.begin(), about.end()); break;
        case Answer::No: break;
        case Answer::Other: questions.insert(questions.begin() + next, each.begin(), each.end()); break;
        case Answer::Cancelled: agreed.reset(); return agreed;
        }
    }
    return agreed;
}

/// Which of the boats had the bibs already that they are about to get, run by run, as the user says.
inline std::optional<GivenBibs::RanWith> AskForFormerWearers(QWidget* owner, const GivenBibs& given)
{
    const QString caption = "Information Dossard";
    const auto ranWith = AskOneByOne(owner, given.GetQuestions(), caption);
    if (const QString notes = given.DescribeNotes(); ranWith && !notes.isEmpty()) Tell(owner, notes, caption);
    return ranWith;
}
