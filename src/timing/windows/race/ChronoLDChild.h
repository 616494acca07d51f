#pragma once
#include "timing/windows/race/RaceFrame.h"
#include "views/ChronoView.h"
#include "views/race/ClassLDView.h"
#include "views/race/ToolBarRace.h"

/// The window of long-distance timing: the ranking and the input view, beside them who is to start, on course and at the
/// finish and the log, and below all the counters.
///
///     RaceFrame::Open<CChronoLDChild>(main, document);
class CChronoLDChild : public RaceFrame {
public:
    CChronoLDChild(MainFrame& main, std::shared_ptr<COrpaDoc> document);
    ~CChronoLDChild() override;

private:
    RaceRules& GetRules() override { return rules; }
    QString GetClosingWarning() const override;
    void PlacePanes();
    void PlaceLists();
    void ShowInList(LongDistanceRules::List list, int boat, const QString& line);

    LongDistanceRules rules{desk};
    QSplitter columns, lists{Qt::Vertical};
    CClassLDView input{desk, rules, ranking};
    CChronoView toStart, onCourse, finished, log;
    CToolBarRace raceBar;
};
