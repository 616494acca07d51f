#pragma once
#include "results/RunRows.h"
#include "timing/run/LastWords.h"

/// What counts at a desk of all that was said of a boat's time. It follows from the last word of each kind alone, so it
/// makes no difference in which order, and by which way, a computer learns them.
///
///     TimeWords boat(words, 12, stored);
///     boat.Take({12, LastWords::Time, hour, ChronoDisqualified});
///     rows.SetTime(12, boat.Get());
class TimeWords {
public:
    using Word = LastWords::Word;
    TimeWords(const LastWords& words, int bib);
    TimeWords(const LastWords& words, int bib, const EnteredTime& stored); // within a transaction
    TimeWords(const TimeWords&) = delete;

    EnteredTime Get() const;
    const std::vector<Word>& GetNew() const { return said; } // to be stored

    void Take(Word word); // at the hour 0: now
    // So says the timer, which knows all passages, of a decision:
    void CountAgain(const Word& word);
    void GiveWay(qint64 hour); // it may count again

    // What a desk shows: what a person decided, else what was measured.
    void Delete(const EnteredTime& shown, qint64 hour, bool isOnlyHere);
    bool HasLostPassage() const; // by what is said now

private:
    void Follow(const EnteredTime& stored);
    qint64 GetLast() const;
    bool IsMeasured() const;
    void Say(Word& known, int value, qint64 hour);

    const LastWords& words;
    const int bib;
    std::map<int, Word> last; // by subject
    Word &decided = last[LastWords::Time], &measured = last[LastWords::Measured], &gone = last[LastWords::Gone],
         &began = last[LastWords::Began];
    std::vector<Word> said;
};
