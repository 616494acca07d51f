#pragma once
#include "data/engines/LiveWrites.h"
#include "results/StartOrder.h"
#include "timing/impulses/PendingImpulses.h"
#include "timing/impulses/RunningClock.h"
#include "timing/impulses/SequenceStore.h"
#include "timing/impulses/SqlTableHeureChrono.h"
#include "timing/run/BoardFeed.h"
#include "timing/run/LastWords.h"
#include "timing/run/Outlets.h"
#include "timing/run/Ouvreurs.h"
#include "timing/run/RaceLists.h"
#include "timing/run/TimingModes.h"
#include "timing/run/WaitingWork.h"
#include <set>

struct ChannelState {
    CSqlTableHeureChrono sequences;
    Light light;
    int bounceDelay;                 // in tenths of a second
    std::set<int> heard{};           // the times of the device's impulses, taken or not
    QString bibText{};               // what its box holds
    QString proposedBib{};           // by the program: any other text is a person's, and stays
    std::optional<int> typedSince{}; // by the race's clock, when that is known

    /// The row that was cancelled last, and the last row then.
    struct Cancelled {
        int seq = -1, lastSeq = -1;
        qint64 hour = 0; // of LastWords
    } cancelled{};

    void HoldBib(const QString& text)
    {
        bibText = text;
        proposedBib.clear();
    }
    bool IsTyped() const { return !bibText.trimmed().isEmpty() && bibText != proposedBib; }
};

/// All that on-line timing knows. Each subject is a file of functions over it, in steps/.
struct TimedRun {
    TimedRun(const CBase& race, const TimingSettings& settings, TimingListener& listener, Clock clock);

    const TimingSettings settings;
    TimingListener& listener;
    CBase base; // its own: nothing done in another window changes its competition
    const int competition = base.GetIdEvenement();
    const DurableCommits durable{base.driver};
    bool HasCommonDatabase() const { return base.driver.GetCode() == CSqlDriver::MySql; } // with who is linked

    // ---- What is timed, and how

    bool isOpen = false;           // else nothing of it is known
    int number = base.currentRun;  // of the run, or of the round
    const int ownNumber = number;  // of the run for which the window was opened
    int nbGivenRuns = base.nbRuns; // before a round made the race longer
    TimingModes modes;
    QString keptModes{};
    SwitchedOn switchedOn = settings.switchedOn;
    qint64 hourSet = 0;          // by how much somebody has set the computer's clock since the run began
    bool isHourDoubtful = false; // whether somebody has is not known
    const Clock computer;        // as if nobody had
    RunningClock clock;
    SynchroReceiver* synchro = nullptr;
    bool HasCumuls() const { return number == 2 && !modes.IsOn(Mode::KnockOut); }

    // ---- Impulses

    const SequenceStore store{base.driver, competition};
    PerChannel<ChannelState> channels;
    CSqlTableHeureChrono& Sequences(Channel channel) { return channels[channel].sequences; }
    QString& BibText(Channel channel) { return channels[channel].bibText; }
    Light GetLight(Channel channel) const { return settings.hasDevice ? channels[channel].light : Light::WithBib; }

    // With lanes, the starts and the finishes stand in several channels.
    std::vector<Sequence> GetAll(Channel timed) const; // in the order of their Seq
    std::vector<Sequence> GetAll() const;
    std::optional<Sequence> LinkedTo(Channel timed, const QString& bib) const;
    std::optional<Sequence> GetPassage(Channel timed, const QString& bib) const; // since its last start
    std::optional<Sequence> FindOther(const Sequence& row) const; // that has the bib of this one, at the same place
    std::optional<Sequence> WithSeq(int seq) const;

    int lastSeq = 0; // of the competition
    int NextSeq() { return lastSeq += seqStep; }
    void RaiseLastSeq(int seq) { lastSeq = std::max(lastSeq, seq); }

    PendingImpulses pending{settings.waitingFolder + "attente" + QString::number(competition) + ".txt"};
    std::vector<Sequence> keptOut{}; // by red lights
    bool isCableOut = false;         // until the port is open again
    std::vector<int> blindKeys{};    // when they were pressed meanwhile
    bool isDeviceLost = false;       // it has not heard the boat for which a key is pressed
    bool wasDeviceLost = false;      // and may have told old impulses since
    bool isEditing = false;          // a row
    std::optional<Channel> typing{}; // a bib into the box of that channel
    bool HoldsImpulses() const { return isEditing || typing || pending.AwaitOthers(); }
    bool willTryPending = false; // the database refused them

    QHash<QString, Entry> entries{}; // what a person decided, by bib
    LastWords words;                 // when, on all computers
    qint64 GetHour(int time) const;  // of the race's clock in theirs

    /// What another computer says of a boat whose finish it has: a time, or 0 when it has none any more.
    struct PeerTime {
        int time = 0;
        int lastSeq = 0, hour = 0; // then: a later start makes it void
    };
    QHash<QString, PeerTime> peerTimes{};                               // by bib
    std::optional<Sequence> GetPeerStart(const QString& bib) const;     // which has no row here
    std::optional<Sequence> GetPeerAttempt(const Sequence& next) const; // before this start, the same or its time alone

    // ---- What follows from all that

    RunResults results{base};
    int boatsMark = 0;             // of ReadBoatsMark, when they were read
    CategoryHours categoryHours{}; // by which they are in order
    bool toldList = false;         // that it changes before the first start
    Ouvreurs ouvreurs{base};
    RemainingList remaining;
    OnCourseList onCourse;
    FinishList finished;
    std::map<int, std::vector<LastWords::Word>> receivedGates{}; // by bib, until the frames that came together are read
    bool willTellAll = false;                                    // once they are
    bool hasAskedWhose = false;                                  // their bibs are
    QString GetName(const QString& bib) const;                   // of a boat or an opener
    QString GetShown(const QString& bib) const;                  // where no name stands beside it

    // ---- Who is told

    Outlets out{listener, settings, competition};
    void CompleteBackup(); // with what the database has, when that is ahead of the file
    BoardFeed boards{results.All()};
    int lastRunningTime = -1;

    void TellRefusal(); // of the database: once, until all that waits is stored
    bool toldRefusal = false, toldDanger = false;

    struct ShownRow {
        int seq;
        bool awaitsBib = false;
    };
    PerChannel<std::optional<ShownRow>> toShow{}; // at the end of the step

    WaitingWork work{[this] { EndStep(); }};
    void Store(WaitingWork::Write write); // as `work` does, and a refusal is told
    int lateness = 0;                     // of a write that the database has refused for a while, in milliseconds

private:
    void EndStep();
};
