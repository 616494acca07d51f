#pragma once
#include "timing/race/RaceRules.h"

/// How far the boats of a run are. Those with another status count only among all.
struct RaceCounters {
    int all = 0, ranked = 0, absent = 0, abandoned = 0, disqualified = 0, untreated = 0;
};

/// What a long-distance race makes of the records of its device, the frames of the other computers and the operator's
/// entries, and how its boats go from list to list.
class LongDistanceRules : public RaceRules {
    Q_OBJECT
public:
    explicit LongDistanceRules(RaceDesk& desk);

    void OnTimingFrame(const TimingRecord& record) override;
    void OnNetworkFrame(const CInfoTrameTCPIP& frame) override;

    void StoreInterTime(int bib, int time); // at the post of this station, else at the first
    void Delete(int firstBib, int lastBib); // their times; at a post, its splits

    void FillRankingList(); // those without a time are to start, the next one last, or on course
    RaceCounters GetCounters() const;

    enum List { Start, Race, Finish, None };

Q_SIGNALS:
    void Listed(List list, int boat, const QString& line); // a row of the results: it leaves the list that it was in

private:
    void OnTimeStored(int bib, bool manual) override;
    void AddToList(List list, int row);
    void AddToExpected(int row); // at the start, or on course
    bool HasLeft(int row) const { return desk.GetInt(row, "Heure_depart_reel") > 0; }
    void FollowStartList(const std::vector<int>& renumbered);
    bool StartsAgain(int bib, int time) const;
    void MoveToList(List list, const TimingRecord& record);
    void SplitOrRelay(int bib, int time);
    int StartTimeOfBib(int bib);
    void Correct(const TimingRecord& record);
    bool StoreForName(int bib, int time, const QString& name);

    std::unique_ptr<CSqlTable> starts; // of the competition's races
    TimingRecord last;
};
