#pragma once
#include "plugins/Driver.h"
#include "timing/race/RaceDesk.h"

/// What the rules of a slalom and of a long-distance race share: how a time from the device, another computer or the
/// operator reaches the desk. Whatever is given here may wait there for its turn.
class RaceRules : public QObject {
public:
    explicit RaceRules(RaceDesk& desk);

    QString deviceBrand, deviceModel;
    virtual void OnTimingFrame(const TimingRecord& record) = 0;
    virtual void OnNetworkFrame(const CInfoTrameTCPIP& frame) = 0;
    void OnNetworkFrames(const std::vector<CInfoTrameTCPIP>& frames); // which came together
    void OnLinked();                                                  // to the other computers, anew

    void ApplyBibTime(int bib, int time, bool manual = false); // bib -1: that of the last finish still without a time

protected:
    virtual void OnTimeStored(int bib, bool manual) = 0; // within its step
    bool StoreFinish(const RunEntry& entry);             // within a step; it has a time

    bool IsStorable(int bib, int time); // else the log says why not
    void TellStored(const RunEntry& entry);
    void TellOpener(int time); // who is timed elsewhere
    bool StoreTimes(std::vector<CInfoTrameTCPIP>& frames, qint64 received);
    bool SaysNothingNew(const RunEntry& entry) const;
    bool IsOnlyToldAgain(const CInfoTrameTCPIP& frame) const;
    bool TakeLinkFrame(const CInfoTrameTCPIP& frame); // false: it is another kind
    void CompareRun(int otherRun);
    void TakeClear(int age);
    void TakeJudgements(const std::vector<CInfoTrameTCPIP>& frames);
    void TakeDecisions(const std::vector<CInfoTrameTCPIP>& frames);
    std::optional<RunEntry> GetDecision(const CInfoTrameTCPIP& frame, qint64 hour);
    void TellWords(int linkTime);
    void LogRefusal(int bib, int time, const QString& why);
    QString GetResultLine(int bib, const char* timeColumn) const; // "12 DUPONT : 1:35.31 (3) "
    void Delete(int firstBib, int lastBib, RunEntry emptied);     // the same of each boat, in one transaction

    void TakeTime(int bib, int time); // from the device
    void TakeTimeOfRun(const TimingRecord& record);
    void TakeRunningTime(const TimingRecord& record, bool noFullSend);

    bool IsForThisRun(const CInfoTrameTCPIP& frame);
    void TakeTimes(std::vector<CInfoTrameTCPIP> frames); // each of another boat
    void TakeRunningTime(const CInfoTrameTCPIP& frame);
    void LogReceived(const CInfoTrameTCPIP& frame, LogKind kind = LogKind::Plain);

    RaceDesk& desk;
    int lastFinishBib = -1, lastOtherRun = -1;
    QSet<int> deleted; // bibs whose time was: the timer may not follow
};
