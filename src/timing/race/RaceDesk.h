#pragma once
#include "core/Clock.h"
#include "data/engines/LiveWrites.h"
#include "devices/link/InfoTrameTCPIP.h"
#include "results/Penalties.h"
#include "timing/race/Gates.h"
#include "timing/race/GlobalLog.h"
#include "timing/race/RaceBoards.h"
#include "timing/run/Judgements.h"
#include "timing/run/RunResults.h"
#include "timing/run/TimeWords.h"

/// What is to be stored for a boat in one run. What is not given stays as it is.
struct RunEntry {
    int bib;
    std::optional<int> time{}; // at the finish line, a status, or 0 for none
    bool manual = false; // a person says so. To say none takes back what a person said before, else what was measured
    bool isOneOfSeveral = false;           // with 0: what was measured elsewhere stays there, and comes back
    bool keepsPassage = false;             // with 0: only what a person said is taken back
    bool startsAgain = false;              // with 0: nothing that was said before counts any more
    std::optional<LastWords::Word> word{}; // in place of the time, by another computer
    bool isVerdict = false;                // of the timer: that it counts again, or with 0 that it has given way
    std::optional<int> split{}, start{};

    std::optional<int> total{}; // spread over all gates, which must be able to make it; -1 empties them
    std::vector<Gate> gates{};  // which the race must have
    std::vector<Gate> filled{}; // the same, only where none is judged
    qint64 said = 0;            // at that hour of LastWords, unless it is now

    bool IsOfTime() const { return time || word; }
};

enum class LogKind { Plain, Connected, Error };

/// One run of a slalom or a long-distance race, and the one road by which its times and penalties are stored, whoever
/// gave them: first the database, then the results in memory, the other computers, the panes and the boards.
///
///     RaceDesk desk(base);
///     desk.Queue([&desk] { return desk.Store({{.bib = 12, .gates = {{3, 0, 2}, {7, 0, 50}}}}); });
class RaceDesk : public QObject {
    Q_OBJECT
    CBase base;        // its own
    int boatsMark = 0; // of ReadBoatsMark, when its boats were read
    TimedBibs bibs;    // of all boats, as they were then
    const Reading reading{base.driver};
    RunResults results{base};
    LastWords words;
    friend RaceBoards;

public:
    /// Of its current competition, run and intermediate post.
    explicit RaceDesk(const CBase& race, Clock clock = SystemClock);

    bool IsWhole() const { return reading.IsWhole(); } // nothing that was asked since it is made could not be read

    // ---- The race

    const int run;
    const int post;          // the point along the course at which this station stands; 0: the finish
    const bool isGateByGate; // else penalties are given as totals
    const Gates gates;

    const CBase& GetBase() const { return base; }                           // other windows get a copy of it
    const CSqlTableChrono& GetResults() const { return results.All(); }     // its rows never move
    const CSqlTableChrono& GetRanking() const { return results.Ranking(); } // the same by their times in this run
    const LastWords& GetWords() const { return words; }

    std::vector<int> GetStartList() const; // rows: in a long-distance race as it is now, of who has a bib
    bool HasLostBib(int row) const { return GetInt(row, "Rang") == noPlace; } // since, and not raced: it comes last
    int FindRow(int bib) const { return rows.value(bib, -1); } // -1 also for a bib that several boats have
    int GetBib(int row) const { return GetResults().GetCellInt(row, "Dossard"); }
    int GetInt(int row, const char* column) const { return results.GetInt(row, column, run); } // "Tps": of this run
    QString GetText(int row, const char* column) const;
    QString GetPenalties(int bib) const; // a character a gate
    EnteredTime GetTime(int row) const { return results.GetTime(GetBib(row), run).value_or(EnteredTime()); }
    int GetPrecision() const { return results.GetPrecision(); }
    bool HasMeasured() const;                          // a time: not all were typed
    bool LacksGates(int row) const;                    // it has a time, which does not count before all are judged
    bool IsCancelled(int row, const Gate& gate) const; // by its judge; it counts all the same
    bool CanSpread(int total) const;
    std::optional<int> ReadTotal(
        const QString& text) const; // as it is typed: -1 when empty, none when it cannot be spread

    // ---- Steps

    /// False: the database refused, nothing has changed, and it is to be tried again. Never opens a message box.
    using Step = std::function<bool()>;
    enum Origin { Here, Peer }; // what the other computers said is not sent back

    /// First in, first out: at once, unless another step runs or was refused, or a long operation holds a transaction.
    void Queue(Step step, Origin origin = Here);
    int GetNbWaiting() const { return work.GetNbRefused(); }

    void LookFor(int bib);     // of a boat that may have been registered since the race was loaded
    void FollowBibs();         // which another desk may have changed, before the operator goes by them
    void FollowRegistration(); // the bibs, and the times that were pasted there

    // ---- Within a step. False: the database refused

    bool Store(std::vector<RunEntry> entries); // in one transaction; those of bibs without a row are left out
    void CancelPenaltyState(int bib, Gate gate);
    bool StoreJudged(const std::vector<LastWords::Word>& judged); // elsewhere, at gates that the race has
    bool StoreRestart(int bib, int formerStart, qint64 hour);     // of LastWords; 0: it was another boat
    bool StoreClear(qint64 said);                                 // of all that is older; 0: of all
    bool StoreKnockOut(bool isOne, int nbRuns);                   // that the race is one
    bool StoreStart(int bib, int hour);                           // in a knock-out: on the timer; at the hour 0 none
    void AnnounceResult(int bib);                                 // to the panes and the boards, once a step
    bool AddOutsideCompetitor(int bib, const QString& name);      // unless somebody has that bib
    bool AssignBib(int row, int bib);                             // the same
    bool Knows(int bib); // looks for it where LookFor does; false also for a bib that several boats have

    // ---- Ways out

    void Send(char code, int bib, int time, int extra = 0);
    bool SendWords();         // all that was said here; false: the database refused
    void TellLateFinalists(); // each once; a step does it too
    void ShowLine(const QString& text, LogKind kind = LogKind::Plain) { Q_EMIT LineLogged(text, kind); }
    void LogReplaced(const RunEntry& entry, const QString& penaltiesBefore, const QString& source = {},
        LogKind kind = LogKind::Plain);                           // at its gates
    void RecordLog(const QString& text);                          // in Log_Global, which only a slalom keeps
    void Log(const QString& text, LogKind kind = LogKind::Plain); // both
    RaceBoards boards{*this};

Q_SIGNALS:
    void StartListChanged(const std::vector<int>& rows); // of a long-distance race: these are new, or have other bibs
    void RowsChanged(const std::vector<int>& rows);      // after a step; with them the ranks of others
    void ResultStored(int bib); // after that, for each boat that got a time, a status or another run time
    void LineLogged(const QString& text, LogKind kind);
    void FrameToSend(const CInfoTrameTCPIP& frame);
    void Resumed(); // all is stored that has waited a while: the others have gone on meanwhile
    void Failed(const QString& text, const QString& caption = "Erreur"); // for the operator, once the step is over

private:
    static constexpr int noPlace = -1; // in the start list
    struct PenaltyTexts {
        QString before, after;
        std::map<int, int> zeros{}; // by position, how they are said: others may know a penalty there (LateFrame)
    };

    Gates Load();
    bool ReadBibs();
    void ReadStartList(const QHash<int, int>& formerRows);
    void IndexBibs();
    bool IsWorn(int bib) const;
    void Take(const Boat& boat); // which the database has
    bool Run(const Step& step, Origin origin, qint64 asked);
    void TellChanges();

    QString GetCode(int row) const { return GetResults().GetCell(row, "Code_coureur"); }
    int GetSplitPoint() const { return std::max(post, 1); }
    int GetShownPoint() const { return base.GetCodeActivite() == "SLA" ? 0 : GetSplitPoint(); } // 0: none
    int GetStateColumn(const Gate& gate) const;
    qint64 HourOf(const RunEntry& entry) const { return entry.said > 0 ? entry.said : askedAt; }
    RunRows GetRows(const std::vector<int>& bibs);
    using Learn = std::function<void(Judgements& judgements, int bib, QString& penalties)>;
    bool LearnPenalties(const std::vector<int>& bibs, const Learn& learn);
    struct Written {
        std::map<int, TimeWords> times; // by bib
        std::vector<PenaltyTexts> penalties;
        std::vector<LastWords::Word> said;
    };
    bool Write(const std::vector<RunEntry>& entries, Written& written);
    PenaltyTexts WritePenalties(const RunEntry& entry, RunRows& rows, Judgements& judgements) const;
    std::vector<int> GetJudged(const RunEntry& entry, const PenaltyTexts& penalties) const; // positions
    void ChangePenalties(const RunEntry& entry, QString& text) const;
    void RememberTimes(const RunEntry& entry, const Written& written);
    void RememberPenalties(const RunEntry& entry, const PenaltyTexts& penalties);
    void LogReplaced(int bib, const QString& what, int before, int now);

    const PenaltyColumns penaltyColumns{results.All(), run};
    const DurableCommits durable{base.driver};
    GlobalLog globalLog{base.driver, base.GetIdEvenement(), run};
    QHash<int, int> rows; // by bib
    WaitingWork work;
    bool isKnockOut = GetResults().isKnockOut; // which the timer may change
    bool isRefused = false;
    bool isUntold = false; // something that was decided some time ago

    // Of the step that runs
    bool isMute = false;
    qint64 askedAt = 0; // that hour of LastWords, when the database has refused it for a while
    std::vector<int> changedRows;
    std::map<int, int> announced; // the time that is shown with each bib
    std::vector<int> toAnnounce;  // these bibs, in the order in which they came

    QStringList toldLate;
};
