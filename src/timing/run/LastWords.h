#pragma once
#include "core/Clock.h"
#include "data/engines/SqlDriver.h"
#include "data/Rounds.h"
#include <map>
#include <set>

/// What was said of the boats in this run, and when: by the clock of this computer, or by that of the server whose database
/// it shares with others. It is kept with the results, so that computers which were not linked then agree once they are:
/// the last word stands.
class LastWords {
public:
    LastWords(CSqlDriver& driver, int competition, Clock clock)
        : driver(driver), competition(competition), clock(std::move(clock))
    {}
    void Load(int run);
    bool FollowClock(); // of the server, from which this computer's moves away; false: it did not answer
    qint64 ahead = 0;   // is the server's clock, in milliseconds
    // What others have stored since, of all boats or of these; false: the database refused.
    bool Follow(const std::vector<int>& bibs = {});

    /// Of what: a gate by its position in the penalties of the run, or one of these. The start of boat 0 is that of the run,
    /// which begins anew when it is emptied.
    enum Subject {
        Time = -1,        // what a person decided of it, or that nothing is decided any more
        Start = -2,       // of a boat that has started before
        Measured = -3,    // the time that was told, or that it lost its finish
        Noted = -4,       // the status that a key gave
        Gone = -5,        // what was measured before is not this boat's
        Began = -6,       // what was said before of its time counts no more
        Left = toldStart, // it has started, says a computer that has its start: at the hour of day in the value, or 0
        Given = -8        // a finish, by a correction
    };
    struct Word {
        int bib, subject;
        qint64 hour;
        int value = 0; // the penalty or the time; of a start, the hour of the former one
    };

    // A word is stored in the transaction of what it says, and noted after that.
    bool Store(const std::vector<Word>& words) const;
    void Note(const std::vector<Word>& words);
    bool StoreClear() const; // of the run; it is loaded anew
    void ForgetTime(int bib) { words.erase({bib, Time}); }

    // Of gates and starts all words count, not only the last: Judgements reads them, and they are not noted.
    // None: the database refused.
    using Words = std::optional<std::vector<Word>>;
    Words Read(const std::vector<int>& bibs) const; // each in their order
    Words ReadJudged() const;                       // of all boats, since the run was emptied
    Words ReadTimes() const;                        // what was decided last of each, since then
    Word ReadLast(int bib, int subject) const;      // which another computer may have stored

    static constexpr int onItsWay = 1000; // a word is noted a little later on the computers that are told
    qint64 Now() const;
    qint64 Before(int age) const { return Now() - age; }                     // in milliseconds
    qint64 HourOf(int delay) const { return delay > 0 ? Before(delay) : 0; } // 0: now, whatever the clocks say
    int GetAge(qint64 hour) const;
    bool IsPast(qint64 hour) const { return hour < Now() - onItsWay; }
    std::vector<Word> GetAll(const std::set<int>& subjects) const; // those of a boat together
    qint64 GetClear() const { return Get(0, Start); }              // 0: the run was never emptied
    Word Find(int bib, int subject) const;                         // at the hour 0 when there is none
    bool WasSaidBefore(int bib, int subject, qint64 hour) const;
    qint64 Get(int bib, int subject) const { return Find(bib, subject).hour; }
    Word GetMeasured(int bib) const;     // with no value when it does not count any more
    bool IsNews(const Word& word) const; // else the same or a later word is known

private:
    bool ForgetLater(const std::vector<Word>& words) const;
    Words ReadWhere(const QString& condition) const;
    Words ReadNoted(const QString& condition) const; // without gates and starts
    QString OfRun() const;

    CSqlDriver& driver;
    const int competition;
    const Clock clock;
    int run = 0;
    std::map<std::pair<int, int>, Word> words; // by boat and subject
};
