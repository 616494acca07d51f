#include "timing/run/TimeWords.h"
#include "devices/link/InfoTrameTCPIP.h"
#include "results/RunTimes.h"

TimeWords::TimeWords(const LastWords& words, int bib) : words(words), bib(bib)
{
    for (auto& [subject, word] : last) word = words.Find(bib, subject);
    began.hour = std::max(began.hour, words.GetClear());
}

TimeWords::TimeWords(const LastWords& words, int bib, const EnteredTime& stored) : TimeWords(words, bib)
{
    if (Get() != stored) Follow(stored);
}

// An older computer has written into the same database, and no words.
void TimeWords::Follow(const EnteredTime& stored)
{
    const bool isDecided = stored.manual && stored.time != ChronoNone;
    if (isDecided && stored.time == decided.value) return CountAgain(Word(decided));
    if (isDecided) return Say(decided, stored.time, GetLast());
    if (Get().manual) Say(began, 0, decided.hour + 1); // it gave way, but may count again
    Say(measured, stored.time, GetLast());
}

// ---- What follows

bool TimeWords::IsMeasured() const
{
    return measured.value != ChronoNone && measured.hour >= std::max(gone.hour, began.hour);
}

EnteredTime TimeWords::Get() const
{
    const int time = IsMeasured() ? measured.value : ChronoNone;
    const bool stands =
        decided.hour >= began.hour && Stands(decided.value, measured.hour > decided.hour ? time : ChronoNone);
    return stands ? EnteredTime{decided.value, true} : EnteredTime{time};
}

// ---- What is said

qint64 TimeWords::GetLast() const { return std::max({decided.hour, measured.hour, gone.hour, began.hour}); }

void TimeWords::Say(Word& known, int value, qint64 hour)
{
    known.value = value;
    known.hour = hour;
    said.push_back(known);
}

void TimeWords::Take(Word word)
{
    Word& known = last[word.subject];
    if (word.subject == LastWords::Measured) {
        if (IsMeasured() && word.value == known.value) return;                                  // it is told again
        if (std::abs(word.hour - decided.hour) < LastWords::onItsWay) word.hour = decided.hour; // it stands below that
    }
    if (word.hour == 0) return Say(known, word.value, std::max(words.Now(), GetLast() + 1)); // whatever the clocks say
    const bool isSame = std::abs(word.hour - known.hour) < LastWords::onItsWay;
    if (isSame && word.value == known.value) return;
    if (word.hour >= known.hour) Say(known, word.value, word.hour);
}

void TimeWords::GiveWay(qint64 hour)
{
    if (std::abs(hour - decided.hour) < LastWords::onItsWay) Say(began, 0, std::max(began.hour, decided.hour + 1));
}

// It keeps its hour: whoever has withdrawn it since may not be linked yet. So what seemed to come after it came before.
void TimeWords::CountAgain(const Word& word)
{
    if (word.hour > decided.hour + LastWords::onItsWay) Say(decided, word.value, word.hour);
    if (word.value != decided.value) return; // another was decided since
    if (began.hour > decided.hour) Say(began, 0, decided.hour);
    if (measured.hour > decided.hour && measured.value != ChronoNone) Say(measured, measured.value, decided.hour);
}

void TimeWords::Delete(const EnteredTime& shown, qint64 hour, bool isOnlyHere)
{
    const bool wasMeasured = shown.time != ChronoNone && !shown.manual;
    if (!wasMeasured) Take({bib, LastWords::Time, hour, LateFrame::Withdrawn});
    const bool isOfKey = shown.time < 0 && Get().time == shown.time;    // which said the same
    if (isOnlyHere) Take({bib, LastWords::Measured, hour, ChronoNone}); // until it is told again
    else if (wasMeasured || isOfKey) Take({bib, LastWords::Gone, hour});
}

bool TimeWords::HasLostPassage() const
{
    return std::ranges::find(said, LastWords::Gone, &Word::subject) != said.end();
}
