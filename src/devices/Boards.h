#pragma once
#include <QString>
class CBase;
class CSqlTable;

/// What the display boards ask of the timing window that they belong to.
class IBoardHost {
public:
    virtual ~IBoardHost() = default;
    virtual CBase& GetBase() = 0;              // its own, whose catalogue holds its tables by name
    virtual CSqlTable& GetChronoGeneral() = 0; // the results of all boats
    virtual bool TakesScripts() const { return true; }
    virtual int GetRun() const = 0;
    virtual bool HasTime(int bib, const QString& rankingColumn) const = 0;
    virtual bool HasPenalties(int /*bib*/) const { return true; } // in this run; a window that keeps none says so too
    virtual int GetPenalty(int /*bib*/) const { return 0; }       // in seconds, as far as its gates are judged
    virtual void Log(const QString& text) = 0;
    virtual void LogLink(const QString& text, bool /*works*/) { Log(text); } // in colour, where the log has any
};

/// The line board or the scripted boards of one window, closed with this object. Each kind ignores what is meant for the
/// other. No call waits for a port.
class Boards {
public:
    enum Page { None = -1, OffRace, Race, AfterRace };
    virtual ~Boards() = default;
    virtual bool HasScripts() const { return false; }
    virtual void Redraw() = 0;

    // ---- The line board

    virtual bool HasDriver() const { return false; }
    virtual Page GetPage() const { return None; }
    virtual void ShowPage(Page) {}
    virtual void ShowBibTime(int /*bib*/, bool /*onCourse*/, bool /*finished*/, int /*time*/, const QString& /*text*/)
    {}

    struct Competitor {
        int bib;
        bool onCourse = true, finished = false;
        bool penaltyFree = false; // its result is shown without penalties
        int time = -1;            // for the running time; -1: none
        QString text{};           // the format of that time
        bool noFullSend = false;
    };
    virtual void ShowCompetitor(const Competitor&) {}
    virtual void UpdateRanking() {} // it may have changed without a finish

    // ---- Scripts

    virtual void OnList(CSqlTable* /*onRace*/, CSqlTable* /*order*/, CSqlTable* /*ranking*/, CSqlTable* /*chrono*/) {}
    virtual void OnRanked() {} // the ranking has changed: they hear OnList with true
    virtual void OnPause() {}
    virtual void OnRace(const QString& /*bib*/, int /*time*/) {}
    virtual void OnInter(int /*point*/, const QString& /*bib*/, int /*time*/, int /*rank*/, int /*categoryRank*/) {}
    virtual void OnFinish(const QString& /*bib*/, int /*time*/) {}
    virtual void OnPenalty(const QString& /*bib*/, int /*gate*/, int /*seconds*/) {}
};
