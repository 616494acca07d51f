#pragma once
#include "core/Clock.h"
#include "data/engines/SqlDriver.h"
#include <map>

/// When somebody last said what a boat has in this run, by the clock of this computer. It is kept with the results, so that
/// computers which were not linked then agree on the last word once they are.
class LastWords {
public:
    LastWords(CSqlDriver& driver, int competition, Clock clock)
        : driver(driver), competition(competition), clock(std::move(clock))
    {}
    void Load(int run);

    /// Of what: a gate by its position in the penalties of the run, or one of these. A start ends what was said before; that
    /// of boat 0 is the run, which begins anew when it is emptied.
    enum Subject { Time = -1, Start = -2, Measured = -3 };
    struct Word {
        int bib, subject;
        qint64 hour;
        int replaced = 0; // the measured time, or the penalty, in whose place it stands
    };

    // A word is stored in the transaction of what it says, and noted after that.
    bool Store(const std::vector<Word>& words) const;
    void Note(const std::vector<Word>& words);
    bool StoreClear() const; // of the run; it is loaded anew

    static constexpr int onItsWay = 1000; // a word is noted a little later on the computers that are told
    qint64 Now() const;
    qint64 Before(int age) const { return Now() - age; } // in milliseconds
    int GetAge(qint64 hour) const;
    std::vector<Word> GetAll() const;
    qint64 GetClear() const { return Find(0, Start).hour; } // 0: the run was never emptied
    int GetReplaced(int bib) const { return Find(bib, Time).replaced; }
    bool HasStartedAgain(int bib) const { return Find(bib, Start).hour > 0; }
    bool IsOfFormerStart(const Word& word) const { return word.hour < Find(word.bib, Start).hour; }
    bool WasSaidBefore(int bib, int subject, qint64 hour) const;
    qint64 Get(int bib, int subject) const { return Find(bib, subject).hour; }
    bool IsNews(int bib, int subject, qint64 hour) const; // else the same or a later word is known

    // A 0 says little where no penalty was known, as when open gates are filled: it gives way to what another computer has.
    Word Judge(const Word& gate, const QString& before, qint64 start = 0) const; // the penalties of the run
    static int GetPenalty(const Word& gate, const QString& penalties);           // for a frame of LateFrame::Judged
    bool IsPenaltyNews(const Word& gate, int told, const QString& penalties) const;
    std::function<bool(qsizetype)> JudgedSince(int bib, qint64 hour) const; // for a Restart

private:
    Word Find(int bib, int subject) const;
    qint64 GetBeginning(int bib) const { return std::max(Find(bib, Start).hour, Find(0, Start).hour); }
    QString OfRun() const;

    CSqlDriver& driver;
    const int competition;
    const Clock clock;
    int run = 0;
    std::map<std::pair<int, int>, Word> words; // by boat and subject
};
