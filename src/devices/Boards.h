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

    // ---- Scripts

    virtual void OnList(CSqlTable* onRace, CSqlTable* order, CSqlTable* ranking, CSqlTable* chrono) = 0;
    virtual void OnPause() = 0;
    virtual void OnRace(const QString& bib, int time) = 0;
    virtual void OnInter(int n, const QString& bib, int time, int rank, int categoryRank) = 0;
    virtual void OnFinish(const QString& bib, int time) = 0;
};
