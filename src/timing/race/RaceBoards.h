#pragma once
#include "devices/Boards.h"
class RaceDesk;

/// Between the desk of a slalom or a long-distance race and its display boards: what they ask, and what they are told in
/// the words of the line board or of the scripts, whichever there is.
class RaceBoards : public IBoardHost {
public:
    explicit RaceBoards(RaceDesk& desk);
    Boards* boards = nullptr;

    void OnList() const;
    void OnClear() const; // the run begins anew
    void OnRace(const Boards::Competitor& competitor) const;
    void OnInter(int point, int bib, int time, int rank, int categoryRank) const;
    void OnPenalty(int bib, int gate, int seconds) const;
    void OnFinish(int bib, int time) const; // time -1: its penalties have changed

    CBase& GetBase() override;
    CSqlTable& GetChronoGeneral() override;
    bool TakesScripts() const override;
    int GetRun() const override;
    bool HasTime(int bib, const QString& rankingColumn) const override;
    bool HasPenalties(int bib) const override;
    int GetPenalty(int bib) const override;
    void Log(const QString& text) override;
    void LogLink(const QString& text, bool works) override;

private:
    bool HasScripts() const { return boards && boards->HasScripts(); }
    void Show(const Boards::Competitor& competitor) const;

    RaceDesk& desk;
};
