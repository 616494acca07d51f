#pragma once
#include "devices/board/BoardPages.h"
#include "devices/board/BoardSettings.h"
#include "devices/board/LineDriver.h"

/// A copy of a line board on the screen.
class BoardSimulator {
public:
    virtual ~BoardSimulator() = default;
    virtual void ShowRows(const QStringList& rows) = 0;
};

/// The line board of a timing window: its driver, its port, its pages and its simulator. What goes wrong is told or
/// logged, and the window goes on without it.
class CTableauSerie : public Boards {
public:
    using MakeSimulator = std::function<std::unique_ptr<BoardSimulator>(const QString& title)>;
    CTableauSerie(const BoardSettings& settings, IBoardHost& host, const MakeSimulator& makeSimulator);

    bool HasDriver() const override { return pages.has_value(); }
    Page GetPage() const override { return pages ? pages->GetPage() : None; }
    void ShowPage(Page page) override; // the race page also opens a port that was lost
    void ShowBibTime(int bib, bool onCourse, bool finished, int time, const QString& text) override;
    void ShowCompetitor(const Competitor& competitor) override;
    void UpdateRanking() override;
    void Redraw() override;

private:
    bool ReadPages(const QString& path);
    void OpenPort();
    bool IsSeen() const { return pages && (simulator || !driver.link.IsDown()); }
    void Simulate(const QStringList& lines);

    const BoardSettings settings;
    IBoardHost& host;
    LineDriver driver{settings.dll};
    std::unique_ptr<BoardSimulator> simulator;
    std::optional<BoardPages> pages;
};
