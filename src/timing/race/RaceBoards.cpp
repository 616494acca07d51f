#include "timing/race/RaceBoards.h"
#include "results/Penalties.h"
#include "timing/race/RaceDesk.h"

// After the step, in which a finish may have shown the ranking already
RaceBoards::RaceBoards(RaceDesk& desk) : desk(desk)
{
    const auto update = [this] {
        if (HasScripts()) boards->OnRanked();
        else if (boards) boards->UpdateRanking();
    };
    QObject::connect(&desk, &RaceDesk::RowsChanged, &desk, update, Qt::QueuedConnection);
}

// ---- What they are told

void RaceBoards::Show(const Boards::Competitor& competitor) const
{
    if (boards) boards->ShowCompetitor(competitor);
}

void RaceBoards::OnList() const
{
    if (HasScripts()) boards->OnList(nullptr, nullptr, &desk.results.Ranking(), &desk.results.All());
}

void RaceBoards::OnClear() const
{
    if (boards && boards->GetPage() == Boards::Race) boards->ShowPage(Boards::Race);
}

void RaceBoards::OnRace(const Boards::Competitor& competitor) const
{
    if (HasScripts()) boards->OnRace(QString::number(competitor.bib), competitor.time);
    else Show(competitor);
}

void RaceBoards::OnInter(int point, int bib, int time, int rank, int categoryRank) const
{
    if (HasScripts()) boards->OnInter(point, QString::number(bib), time, rank, categoryRank);
}

void RaceBoards::OnPenalty(int bib, int gate, int seconds) const
{
    if (HasScripts()) boards->OnPenalty(QString::number(bib), gate, seconds);
    else Show({.bib = bib, .penaltyFree = true, .text = desk.GetResults().GetTimeFormat()});
}

void RaceBoards::OnFinish(int bib, int time) const
{
    const int row = desk.FindRow(bib), raw = desk.GetInt(row, "Tps_chrono");
    if (HasScripts()) {
        if (raw != ChronoNone) boards->OnFinish(QString::number(bib), raw);
        return;
    }
    Show({.bib = bib,
        .finished = true,
        .penaltyFree = desk.LacksGates(row),
        .time = time,
        .text = desk.GetResults().GetTimeFormat()});
}

// ---- What they ask

CBase& RaceBoards::GetBase() { return desk.base; }

CSqlTable& RaceBoards::GetChronoGeneral() { return desk.results.All(); }

bool RaceBoards::TakesScripts() const { return desk.GetResults().IsSlalom(); }

int RaceBoards::GetRun() const { return desk.run; }

bool RaceBoards::HasTime(int bib, const QString&) const { return desk.GetInt(desk.FindRow(bib), "Tps") > 0; }

bool RaceBoards::HasPenalties(int bib) const
{
    const int row = desk.FindRow(bib);
    return !desk.GetResults().IsSlalom() || (row >= 0 && !desk.GetText(row, "Penalite").trimmed().isEmpty());
}

int RaceBoards::GetPenalty(int bib) const { return GetRunPenalty(desk.GetResults(), desk.run, desk.FindRow(bib)); }

void RaceBoards::Log(const QString& text) { desk.ShowLine(text); }

void RaceBoards::LogLink(const QString& text, bool works)
{
    desk.ShowLine(text, works ? LogKind::Connected : LogKind::Error);
}
