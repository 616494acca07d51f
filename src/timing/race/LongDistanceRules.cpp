#include "timing/race/LongDistanceRules.h"
#include "core/Text1252.h"
#include "timing/impulses/NetTime.h"
#include <ranges>

LongDistanceRules::LongDistanceRules(RaceDesk& desk)
    : RaceRules(desk),
      starts(desk.GetBase().driver.SelectTable(
          "Select Code_epreuve, Heure_depart From Epreuve_Nordique Where Code_evenement = " +
          QString::number(desk.GetBase().GetIdEvenement())))
{
    connect(&desk, &RaceDesk::StartListChanged, this, &LongDistanceRules::FollowStartList);
}

// ---- The lists

void LongDistanceRules::AddToList(List list, int row)
{
    const QString bib = QString::number(desk.GetBib(row));
    Q_EMIT Listed(list, row, bib + (list == Start ? " " : "  ") + desk.GetResults().GetCell(row, "Bateau"));
}

void LongDistanceRules::AddToExpected(int row) { AddToList(HasLeft(row) ? Race : Start, row); }

void LongDistanceRules::OnTimeStored(int bib, bool)
{
    if (const int row = desk.FindRow(bib); desk.GetInt(row, "Tps") == ChronoNone) AddToExpected(row);
    else Q_EMIT Listed(Finish, row, GetResultLine(bib, "Tps"));
}

void LongDistanceRules::FillRankingList()
{
    std::vector<int> boats = desk.GetStartList();
    std::erase_if(boats, [this](int row) { return desk.HasLostBib(row) || desk.GetInt(row, "Tps") != ChronoNone; });
    for (const int row : boats) // each comes on top
        if (HasLeft(row)) AddToList(Race, row);
    for (const int row : boats | std::views::reverse)
        if (!HasLeft(row)) AddToList(Start, row);
}

void LongDistanceRules::FollowStartList(const std::vector<int>& renumbered)
{
    for (const int row : renumbered)
        if (const int bib = desk.GetBib(row); desk.FindRow(bib) == row && !desk.HasLostBib(row))
            OnTimeStored(bib, false);
        else Q_EMIT Listed(None, row, {});
    FillRankingList();
}

RaceCounters LongDistanceRules::GetCounters() const
{
    std::vector<int> boats = desk.GetStartList();
    std::erase_if(boats, [this](int row) { return desk.HasLostBib(row); });
    RaceCounters counters{int(boats.size())};
    for (const int row : boats) {
        const int time = desk.GetInt(row, "Tps");
        if (time > 0) ++counters.ranked;
        else if (time == ChronoNone) ++counters.untreated;
        else if (time <= ChronoDisqualified) ++counters.disqualified;
        else if (time <= ChronoAbsent) ++counters.absent;
        else if (time <= ChronoAbandon) ++counters.abandoned;
    }
    return counters;
}

// ---- The device

void LongDistanceRules::OnTimingFrame(const TimingRecord& record)
{
    const TimingRecord seen{record.bib, record.run, record.code, record.time};
    if (std::exchange(last, seen) == seen) return;
    if (desk.post > 0) return SplitOrRelay(record.bib, record.time);
    if (TimingCode::Operations.find(record.code) != std::string_view::npos) return Correct(record);

    switch (record.code) {
    case TimingCode::BibInter: return SplitOrRelay(record.bib, record.time);
    case TimingCode::BibEventD: lastFinishBib = -1; return MoveToList(Start, record);
    case TimingCode::BibEventE: lastFinishBib = -1; return MoveToList(Race, record);
    case TimingCode::Start: return MoveToList(Race, record);
    case TimingCode::BibTime: return TakeTime(record.bib, record.time);
    case TimingCode::Finish: lastFinishBib = record.bib; return;
    case TimingCode::ShownTime: return TakeRunningTime(record, false);
    case TimingCode::BibTimeOfRun: return TakeTimeOfRun(record);
    }
}

bool LongDistanceRules::StartsAgain(int bib, int time) const
{
    const int row = desk.FindRow(bib), former = desk.GetInt(row, "Heure_depart_reel");
    return former > 0 && TimeBetween(former, time) > 0 && desk.GetTime(row).time != ChronoNone;
}

void LongDistanceRules::MoveToList(List list, const TimingRecord& record)
{
    const bool hasStarted = record.code == TimingCode::Start;
    desk.Queue([=, this, bib = record.bib, time = hasStarted ? record.time : ChronoNone] {
        if (!IsStorable(bib, time)) return true;
        RunEntry entry{.bib = bib, .start = time};
        if (hasStarted && StartsAgain(bib, time)) entry.time = ChronoNone, entry.startsAgain = true;
        if (hasStarted && !desk.Store({entry})) return false;
        AddToList(list, desk.FindRow(bib));
        return true;
    });
}

void LongDistanceRules::SplitOrRelay(int bib, int time)
{
    const int start = deviceModel == "505 Relais" ? StartTimeOfBib(bib) : -1;
    if (start >= 0 && start < time) TakeTime(bib, time - start);
    else StoreInterTime(bib, time);
}

int LongDistanceRules::StartTimeOfBib(int bib)
{
    enum { RaceId, Time };
    if (starts && starts->GetNbRows() == 1) return starts->GetCellInt(0, Time);
    const int row = desk.FindRow(bib);
    if (row < 0) return -1;

    const QString sex = desk.GetResults().GetCell(row, "Sexe");
    const CSqlTable& races = *desk.GetBase().GetTable("Epreuve");
    for (int race = 0; starts && race < races.GetNbRows(); ++race) {
        const int start = starts->FindRowText(RaceId, races.GetCell(race, "Id"));
        if (start >= 0 && races.GetCell(race, "Sexe") == sex) return starts->GetCellInt(start, Time);
    }
    Q_EMIT desk.Failed("Aucune Heure de Départ pour la Catégorie " + desk.GetResults().GetCell(row, "Code_categorie") +
                           " et le sexe " + sex,
        "Information Chrono");
    return -1;
}

// ---- A time whose boat is named by the device

void LongDistanceRules::Correct(const TimingRecord& record)
{
    enum { OfBib, OfOutsider, OfName };
    const int bib = record.bib, time = record.time;
    if (record.extra == OfBib) return TakeTime(bib, time);
    if (record.extra != OfOutsider && record.extra != OfName) return;
    if (bib < 1) return LogRefusal(bib, time, "dossard incorrect");

    const QString name = record.text ? From1252(record.text->c_str()) : QString();
    if (record.extra == OfName) desk.Queue([=, this] { return StoreForName(bib, time, name); });
    else desk.Queue([=, this] { return desk.AddOutsideCompetitor(bib, name) && StoreFinish({bib, time}); });
}

bool LongDistanceRules::StoreForName(int bib, int time, const QString& name)
{
    const CSqlTableChrono& results = desk.GetResults();
    const int named = results.FindRowText(results.GetColumnIndex("Bateau"), name);
    const int former = desk.GetBib(named);
    if (named >= 0 && !desk.AssignBib(named, bib)) return false;
    if (desk.GetBib(named) != former) Q_EMIT Listed(None, named, {});

    const int row = desk.FindRow(bib);
    if (row >= 0 && results.GetCell(row, "Bateau") == name) return StoreFinish({bib, time});
    LogRefusal(bib, time, (named < 0 ? "aucun bateau ne s'appelle " : "dossard déjà attribué, refusé pour ") + name);
    return true;
}

// ---- The other computers

void LongDistanceRules::OnNetworkFrame(const CInfoTrameTCPIP& frame)
{
    if (TakeLinkFrame(frame)) return;
    switch (frame.code) {
    case 'A': return TakeTimes({frame});
    case 'P': return LogReceived(frame);
    case 'T': return TakeRunningTime(frame);
    }
}

// ---- Splits, and what the operator deletes

void LongDistanceRules::StoreInterTime(int bib, int time)
{
    desk.Queue([=, this] { return !IsStorable(bib, time) || desk.Store({{.bib = bib, .split = time}}); });
}

void LongDistanceRules::Delete(int firstBib, int lastBib)
{
    RunEntry emptied{};
    (desk.post > 0 ? emptied.split : emptied.time) = ChronoNone;
    RaceRules::Delete(firstBib, lastBib, emptied);
    desk.Queue([this] { return FillRankingList(), true; });
}
