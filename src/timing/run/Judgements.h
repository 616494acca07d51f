#pragma once
#include "timing/run/LastWords.h"

/// What was judged at the gates of some boats, and when they have started again. Their penalties follow from that alone, so
/// it makes no difference in which order, and by which way, a computer learns it. Belongs in a transaction.
///
///     Judgements judgements(words, {12});
///     judgements.Judge(penalties, {12, 3, 0, 50});
///     return judgements.Store();
///
/// `penalties` are those of that boat as they are stored, and then what they have become.
class Judgements {
public:
    Judgements(const LastWords& words, const std::vector<int>& bibs);

    int Judge(QString& penalties, const LastWords::Word& gate); // here; at the hour 0: now. What it says in the end
    void Learn(QString& penalties, const LastWords::Word& gate);
    void StartAgain(QString& penalties, int bib, int formerStart, qint64 hour);

    /// With those after it. Whose start it was may have been corrected since: the hour of the start tells it too, and the
    /// answer is what it was called.
    int TakeStartBack(QString& penalties, int bib, int formerStart, qint64 hour = 0);
    bool Knows(int bib, int position);
    qint64 GetStart(int bib); // the last one after which it began anew
    void Follow(QString& penalties, int bib);
    bool Store() const { return isRead && (said.empty() || words.Store(said)); }

private:
    using History = std::map<qint64, int>; // values by hour

    History& Of(int bib, int subject) { return known[{bib, subject}]; }
    bool IsKnown(const LastWords::Word& word);
    LastWords::Word GetWord(LastWords::Word gate);
    void Say(const LastWords::Word& word);
    void Explain(const QString& penalties, int bib, int position);
    int GetPenalty(int bib, int position);

    const LastWords& words;
    const qint64 now = words.Now(); // asked once: the clock takes longer than all else of a gate
    bool isRead = false;
    std::map<std::pair<int, int>, History> known; // by boat and subject
    std::vector<LastWords::Word> said;
};
