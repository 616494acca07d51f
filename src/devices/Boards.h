#pragma once
#include <QString>
class CBase;
class CSqlTable;

/// What the display boards ask of the timing window that they belong to.
class IBoardHost {
public:
    virtual ~IBoardHost() = default;
    virtual CBase& GetBase() = 0; // its own, whose catalogue holds its tables by name
    virtual int GetRun() const = 0;
    virtual bool HasTime(int bib, const QString& rankingColumn) const = 0;
    virtual bool HasPenalties(int /*bib*/) const { return true; } // in this run; a window that keeps none says so too
    virtual int GetPenalty(int /*bib*/) const { return 0; }       // in seconds, as far as its gates are judged
    virtual void Log(const QString& text) = 0;
};

/// The line board or the scripted boards of one window, closed with this object. No call waits for a port.
class Boards {
public:
    enum Page { None = -1, OffRace, Race, AfterRace };
    virtual ~Boards() = default;
    virtual bool HasScripts() const = 0;
    virtual void Redraw() = 0;

    // ---- The line board

    virtual bool HasDriver() const = 0;
    virtual Page GetPage() const = 0;
    virtual void ShowPage(Page page) = 0;
    virtual void ShowBibTime(int bib, bool onCourse, bool finished, int time, const QString& text) = 0;

    struct Competitor {
        int bib;
        bool onCourse = true, finished = false;
        bool penaltyFree = false; // its result is shown without penalties
        int time = -1;            // for the running time; -1: none
        QString text{};           // the format of that time
        bool noFullSend = false;
    };
    virtual void ShowCompetitor(const Competitor& competitor) = 0;

    // ---- Scripts

    virtual void OnList(CSqlTable* onRace, CSqlTable* order, CSqlTable* ranking, CSqlTable* chrono) = 0;
    virtual void OnPause() = 0;
    virtual void OnRace(const QString& bib, int time) = 0;
    virtual void OnInter(int n, const QString& bib, int time, int rank, int categoryRank) = 0;
    virtual void OnFinish(const QString& bib, int time) = 0;
    virtual void OnPenalty(const QString& bib, int gate, int seconds) = 0;
};
