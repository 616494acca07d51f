#pragma once
#include "ui/Banner.h"
#include "views/PaneGrid.h"
#include "views/race/ResultsExcerpt.h"

/// The ranking of a run as it stands, with the last finisher marked and in view. It never takes the keyboard.
class CBestClassView : public QWidget {
public:
    explicit CBestClassView(const RaceDesk& desk);

    void Hide(const QSet<QString>& codes); // of boats
    void SetScrolling(bool on);            // it then turns a page each period, whoever finishes
    void Copy() const { grid.Copy(); }
    CWndBanner caption{{}, 13};

private:
    void Refresh();
    void ShowFinisher(int bib);
    int FindFinisher() const;
    void TurnPage();

    const RaceDesk& desk;
    ResultsExcerpt boats{desk, desk.GetRanking()};
    PaneGrid grid;
    QTimer pages;
    int lastFinisher = -1; // its bib
};
