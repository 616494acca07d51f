#pragma once
#include "timing/steps/BibSplit.h"
#include "timing/steps/BibTime.h"
#include "timing/steps/Restarts.h"
#include <deque>

/// Sequences that are added or corrected, with every time that follows from them: all of it, or nothing.
///
///     const bool stored = Change::Commit(run, [&](Change& change) { change.Link(row); change.Report(row); });
///
/// The order is the same for all: the database, the backup file, `whenSafe`, the results and lists, and only then the
/// other computers, the boards and the printer.
class Change {
public:
    using Plan = std::function<void(Change&)>; // runs within the transaction, on tables that are put back if that fails
    static bool Commit(TimedRun& run, const Plan& plan, const std::function<void()>& whenSafe = {});

    void Put(const Sequence& row);                 // and nothing more
    void Link(const Sequence& row);                // it takes its bib from any other row, and gives its former one back
    void PutBehind(Sequence row, Sequence holder); // who keeps the bib, and gives it to that row when it was a slip
    void Forget(const Sequence& row, int seq);     // it is entered anew, with this Seq
    void Enter(
        const QString& bib, const std::optional<Entry>& entry, qint64 said); // none: what was entered is withdrawn
    void Say(const QString& bib, LastWords::Subject subject, qint64 hour, int value = 0);
    void FollowPatrol(const QString& bib); // another boat of a team may count now
    void Retime(Channel channel, const QString& bib);
    void RetimeSplits(const QString& bib);
    void RetimeAll(); // every bib that has a finish, a passage or a status

    /// What another computer has written into the same database, or deleted from it. It has told the others of that.
    void Follow(const Sequence& row, bool isGone = false);

    void BackUp(const Sequence& row);
    void Report(const Sequence& row); // to the printer as well
    bool isReplay = false;            // nothing is said anew

private:
    explicit Change(TimedRun& run) : run(run) {}
    std::optional<Sequence> GetFormerStart(const Sequence& row) const;
    std::optional<Sequence> GetUnheardAttempt(const Sequence& row) const;
    void TakeFrom(const Sequence& loser, Sequence& row);
    void PutInPatrol(Sequence row, Sequence counting);
    void GiveBack(const Sequence& row);
    void WaitNoLonger(const Sequence& row);
    QStringList GetRetimed(Channel channel) const;
    bool Store();
    bool StoreTimes();
    bool StoreEntries();
    bool StoreMeasured();
    void Undo();
    void Secure();
    void Publish();
    void LogUnknown() const;
    void LogAbsent() const;
    bool IsAnnouncedElsewhere(Channel passed, const QString& bib) const;
    bool HasEntered(const QString& bib) const;
    bool WasSlip(const QString& bib, int since) const; // in a row with a later Seq
    void Announce(Channel passed, const QString& bib, const std::function<void()>& announce) const;
    QHash<int, std::optional<Sequence>> GetFormer() const; // by Seq, what it has written as it was
    void SendWithdrawals() const;
    void SendSequences() const;
    void SendSequence(const Sequence& row, const std::optional<Sequence>& before) const;

    struct Written {
        Sequence row;
        std::optional<Sequence> before;
    };
    struct Entered {
        QString bib;
        std::optional<Entry> before;
    };
    void Remember(const QString& bib, const std::optional<Entry>& entry);

    TimedRun& run;
    std::vector<Written> written, followed;
    std::multimap<int, Sequence> forgotten; // by their Seq
    std::vector<Entered> entered;
    std::vector<LastWords::Word> said;
    QMap<QString, Entry> storedEntries; // by bib
    PerChannel<QStringList> retimed;    // starts count as finishes
    std::vector<Sequence> backedUp, printed;
    std::deque<BibTime> times;
    QSet<QString> givenBack{}; // bibs that have a time again, below what a person decided
    std::deque<BibSplit> splits;
    Restarts restarts{run};
};
