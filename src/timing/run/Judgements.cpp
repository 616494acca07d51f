#include "timing/run/Judgements.h"
#include "devices/link/InfoTrameTCPIP.h"
#include "results/Penalties.h"

static constexpr int open = -1;      // a gate that is not judged
static constexpr int takenBack = -1; // in place of the former start: that was another boat's

Judgements::Judgements(const LastWords& words, const std::vector<int>& bibs) : words(words)
{
    const auto read = words.Read(bibs);
    isRead = read.has_value();
    for (const LastWords::Word& word : read.value_or(std::vector<LastWords::Word>()))
        Of(word.bib, word.subject)[word.hour] = word.value;
}

bool Judgements::Knows(int bib, int position) { return !Of(bib, position).empty(); }

// It was told before, or two computers share their database.
bool Judgements::IsKnown(const LastWords::Word& word)
{
    const History& history = Of(word.bib, word.subject);
    const auto next = history.upper_bound(word.hour + LastWords::onItsWay);
    if (next == history.begin()) return false;
    const auto& [hour, value] = *std::prev(next);
    const bool isSame = value == word.value || (word.value == 0 && value == LateFrame::Presumed);
    return isSame && hour >= word.hour - LastWords::onItsWay;
}

void Judgements::Say(const LastWords::Word& word)
{
    Of(word.bib, word.subject)[word.hour] = word.value;
    said.push_back(word);
}

// Penalties of which nobody knows when they were given come before all others of this attempt.
void Judgements::Explain(const QString& penalties, int bib, int position)
{
    const auto seconds = position < penalties.size() ? PenaltyOf(penalties[position]) : std::nullopt;
    if (seconds && Of(bib, position).empty()) Say({bib, position, GetStart(bib), *seconds});
}

// ---- What follows

qint64 Judgements::GetStart(int bib)
{
    qint64 last = words.GetClear();
    for (const auto& [hour, formerStart] : Of(bib, LastWords::Start))
        if (formerStart != takenBack) last = std::max(last, hour);
    return last;
}

// The last word stands; but who fills open gates with 0 says nothing against a penalty that was not known there.
int Judgements::GetPenalty(int bib, int position)
{
    int penalty = open;
    const History& history = Of(bib, position);
    for (auto each = history.lower_bound(GetStart(bib)); each != history.end(); ++each)
        if (each->second != LateFrame::Presumed) penalty = each->second;
        else if (penalty == open) penalty = 0;
    return penalty;
}

void Judgements::Follow(QString& penalties, int bib)
{
    for (auto each = known.lower_bound({bib, 0}); each != known.end() && each->first.first == bib; ++each) {
        const int position = each->first.second;
        penalties = penalties.leftJustified(position + 1);
        penalties[position] = PenaltyCharacter(GetPenalty(bib, position));
    }
}

// ---- What is said

void Judgements::Learn(QString& penalties, const LastWords::Word& word)
{
    Explain(penalties, word.bib, word.subject);
    if (word.hour > words.GetClear() + LastWords::onItsWay && !IsKnown(word)) Say(word);
    penalties = penalties.leftJustified(word.subject + 1);
    penalties[word.subject] = PenaltyCharacter(GetPenalty(word.bib, word.subject));
}

int Judgements::Judge(QString& penalties, const LastWords::Word& gate)
{
    Explain(penalties, gate.bib, gate.subject);
    const LastWords::Word word = GetWord(gate);
    Learn(penalties, word);
    return word.value;
}

// Without an hour it comes after all that is known, whatever the clocks say.
LastWords::Word Judgements::GetWord(LastWords::Word gate)
{
    const History& history = Of(gate.bib, gate.subject);
    const qint64 start = GetStart(gate.bib), last = history.empty() ? 0 : history.rbegin()->first;
    const qint64 hour = gate.hour > 0 ? gate.hour : now;
    const auto next = gate.hour > 0 ? history.upper_bound(hour + LastWords::onItsWay) : history.end();
    if (gate.value == LateFrame::Presumed && next != history.begin()) {
        const auto& [known, value] = *std::prev(next);
        const bool isRepeated = known > hour - LastWords::onItsWay && (value == LateFrame::Presumed || value == 0);
        if (isRepeated) return {gate.bib, gate.subject, known, value};
    }
    if (gate.hour == 0) gate.hour = std::max({now, words.GetClear() + LastWords::onItsWay + 1, start, last + 1});
    const auto isJudged = [](const auto& each) { return each.second != LateFrame::Presumed && each.second != open; };
    if (gate.value == LateFrame::Presumed &&
        std::any_of(history.lower_bound(start), history.lower_bound(std::max(start, gate.hour)), isJudged))
        gate.value = 0; // by somebody who saw it
    return gate;
}

void Judgements::StartAgain(QString& penalties, int bib, int formerStart, qint64 hour)
{
    for (int position = 0; position < penalties.size(); ++position) Explain(penalties, bib, position);
    if (!IsKnown({bib, LastWords::Start, hour, formerStart})) {
        for (const auto& [known, former] : History(Of(bib, LastWords::Start)))
            if (former == formerStart) Say({bib, LastWords::Start, known, takenBack});
        Say({bib, LastWords::Start, hour, formerStart});
    }
    Follow(penalties, bib);
}

int Judgements::TakeStartBack(QString& penalties, int bib, int formerStart, qint64 hour)
{
    const History starts = Of(bib, LastWords::Start);
    for (const auto& [known, former] : starts)
        if (former != takenBack && std::abs(known - hour) <= LastWords::onItsWay)
            formerStart = std::min(formerStart, former);
    for (const auto& [known, former] : starts)
        if (former >= formerStart) Say({bib, LastWords::Start, known, takenBack});
    Follow(penalties, bib);
    return formerStart;
}
