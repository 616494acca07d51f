#include "views/race/BestClassView.h"
#include "core/Profile.h"
#include "views/ChronoView.h"

CBestClassView::CBestClassView(const RaceDesk& desk) : desk(desk)
{
    boats.AddOfRun("Clt", "Clt", 4);
    boats.AddBoat(ResultsExcerpt::Usual);
    boats.AddTime();
    boats.AddPenalty();
    boats.AddResult();
    boats.Fill("Tps");

    const QFont usual = grid.font();
    StackPane(*this, caption, grid);
    grid.setFont(usual);
    grid.setAccessibleName("Classement");
    grid.setFocusPolicy(Qt::NoFocus);
    grid.KeepFont("BestClassView", "FontGrid");
    grid.SetSelectionMode(GridSelectionMode::OneRow);
    grid.selectionEnabled = false;
    grid.Show(boats, boats.GetUsualColumns(), "BestClassView", boats.GetLayoutName());

    connect(&desk, &RaceDesk::RowsChanged, this, &CBestClassView::Refresh);
    connect(&desk, &RaceDesk::ResultStored, this, &CBestClassView::ShowFinisher);
    connect(&pages, &QTimer::timeout, this, &CBestClassView::TurnPage);
}

void CBestClassView::Hide(const QSet<QString>& codes)
{
    boats.hidden = codes;
    Refresh();
}

int CBestClassView::FindFinisher() const { return boats.FindSourceRow(desk.GetRanking().FindRowByBib(lastFinisher)); }

void CBestClassView::Refresh()
{
    boats.Fill("Tps");
    grid.Refresh();
    grid.SetCurRow(FindFinisher());
}

void CBestClassView::ShowFinisher(int bib)
{
    if (desk.GetInt(desk.FindRow(bib), "Tps") == ChronoNone) return; // not before its gates are judged
    lastFinisher = bib;
    const int row = FindFinisher();
    grid.SetCurRow(row);
    if (!pages.isActive()) grid.EnsureVisible(row, -1);
}

void CBestClassView::SetScrolling(bool on)
{
    constexpr int shortest = 100;
    if (on) pages.start(std::max(profile().Number("Scrolling", "Temps", 10000), shortest));
    else pages.stop();
}

void CBestClassView::TurnPage()
{
    QScrollBar& bar = *grid.verticalScrollBar();
    bar.triggerAction(bar.value() < bar.maximum() ? QScrollBar::SliderPageStepAdd : QScrollBar::SliderToMinimum);
}
