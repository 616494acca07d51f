#include "timing/steps/Duplication.h"
#include "core/Number.h"
#include "results/KnockOut.h"
#include "timing/impulses/NetTime.h"
#include "timing/steps/Intake.h"
#include "timing/steps/Proposals.h"
#include "timing/Warnings.h"

static void Refuse(TimedRun& run, const QString& text)
{
    run.listener.Beep();
    run.out.Refuse(text);
}

// The gun has the bib of its wave's first boat until the wave gets it.
static int GetFirstBib(TimedRun& run, const Sequence& row)
{
    const bool isGun = row.provenance != Provenance::Duplicate && run.Sequences(row.channel).FindSeq(row.seq + 1) < 0;
    return std::max(LeadingInt(isGun && !row.bib.isEmpty() ? row.bib : NextToStart(run)), 1);
}

// The start of its wave, whose hour the absence has replaced or holds back.
static std::optional<Sequence> FindMissedStart(TimedRun& run, const Sequence& absence)
{
    for (const auto& start :
        {run.Sequences(absence.channel).FirstOfGroup(absence.Number()), run.WithSeq(absence.takenFrom)})
        if (start && start->time > 0) return start;
    return {};
}

std::optional<SequenceReference> GetReference(
    TimedRun& run, Channel channel, int seq, SequenceReference::Purpose purpose)
{
    static constexpr const char* purposes[] = {
        "Duplication", "Changement Heure Masse", "Génération des Départs Théoriques"};
    const CSqlTableHeureChrono& table = run.Sequences(channel);
    const auto selected = table.WithSeq(seq);
    const bool isAbsence = purpose == SequenceReference::Purpose::MassChange && selected && selected->time < 0;
    if (const auto row = isAbsence ? FindMissedStart(run, *selected) : table.SelectedOrLastWithHour(seq))
        return {{row->seq, row->Number(), FormatChrono(row->time, sequenceTimeFormat), GetFirstBib(run, *row)}};
    const QString why = isAbsence ? "Ce bateau n'est d'aucun Départ en Masse"
                                  : QString("Aucune Impulsion ") + channelNames[channel].ofImpulse;
    Refuse(run, QString("%1 !\n%2 Impossible !").arg(why, purposes[int(purpose)]));
    return {};
}

static std::optional<Sequence> GetSource(TimedRun& run, Channel channel, const SequenceReference& chosen)
{
    const CSqlTableHeureChrono& table = run.Sequences(channel);
    return chosen.number == chosen.seq / seqStep ? table.WithSeq(chosen.seq) : table.FirstOfGroup(chosen.number);
}

static std::optional<Sequence> FindSource(TimedRun& run, Channel channel, const SequenceReference& chosen)
{
    const auto source = GetSource(run, channel, chosen);
    if (source && source->time > 0) return source;
    const QString why =
        source ? "n'a pas d'heure" : QString("n'est pas une séquence ") + channelNames[channel].ofImpulse;
    Refuse(run, QString("La séquence n°%1 %2 !\nDuplication Impossible !").arg(chosen.number).arg(why));
    return {};
}

// ---- Duplicates

// An absence or an abandon that was noted with a key. Should it prove to be another boat's, this one has started.
static std::optional<Sequence> FindStatus(TimedRun& run, const QString& bib)
{
    const auto start = run.LinkedTo(Channel::Start, bib), last = start ? start : run.LinkedTo(Channel::Finish, bib);
    return last && last->time < 0 ? last : std::nullopt;
}

// After the last row of the group in any channel, which only the database knows. A full group goes on in a new one.
static void AddDuplicates(TimedRun& run, Change& change, Sequence row, const QStringList& bibs,
    bool keepsStatuses = false, QChar provenance = Provenance::Duplicate)
{
    row.seq = std::max(row.seq, run.store.GetLastOfGroup(row));
    row.provenance = provenance;
    row.takenFrom = 0;
    row.isProposed = false;
    for (const QString& bib : bibs) {
        const int group = row.Number();
        row.Renumber(row.seq + 1);
        if (row.Number() != group) {
            run.RaiseLastSeq(run.store.GetLastSeq());
            row.Renumber(run.NextSeq());
        }
        row.bib = bib;
        if (const auto status = keepsStatuses ? FindStatus(run, bib) : std::nullopt) {
            change.PutBehind(row, *status);
            continue;
        }
        if (row.Timed() == Channel::Start) change.Link(row);
        else change.Put(row);
        change.Retime(row.Timed(), row.bib);
        change.BackUp(row);
    }
}

void ShareCommonStart(TimedRun& run, Change& change, const Sequence& row)
{
    if (row.channel != Channel::Start || row.time <= 0 || !run.modes.IsOn(Mode::ParallelSimple)) return;
    // The computer that has heard a start names both boats.
    const QChar provenance = row.IsOfPeer() ? row.provenance : Provenance::Duplicate;
    if (run.Sequences(Channel::Start).FindSeq(row.seq + 1) < 0)
        AddDuplicates(run, change, row, {{}}, false, provenance);
}

// Each boat of a cross has a start of its own, at the last time that was really taken.
static void RepeatStart(TimedRun& run, int seq)
{
    const CSqlTableHeureChrono& starts = run.Sequences(Channel::Start);
    int row = starts.FindSeq(seq);
    while (row >= 0 && starts.At(row).time <= 0) --row;
    if (row >= 0) AddImpulse(run, {Channel::Start, starts.At(row).time, Provenance::Duplicate});
}

bool Duplicate(TimedRun& run, Channel channel, int seq)
{
    const bool isStart = channel == Channel::Start;
    const bool takesLast = run.modes.IsOn(isStart ? Mode::DuplicateLastStart : Mode::DuplicateLastFinish);
    const auto source = run.Sequences(channel).SelectedOrLast(takesLast ? -1 : seq);
    if (!source) return run.listener.Beep(), true;
    if (isStart && run.settings.skiCross && !run.modes.IsOn(Mode::ParallelSimple))
        return RepeatStart(run, source->seq), true;

    run.toShow[channel].reset();
    if (!Change::Commit(run, [&](Change& change) { AddDuplicates(run, change, *source, {{}}); })) return false;
    if (run.toShow[channel]) run.toShow[channel]->awaitsBib = true;
    return true;
}

static bool IsTooMany(TimedRun& run, qint64 count)
{
    constexpr int most = 9999;
    if (count > most)
        Refuse(run,
            QString("Une séquence ne peut pas avoir plus de %1 duplications !\nDuplication Impossible !").arg(most));
    return count > most;
}

// Bibs below 1 are none.
bool DuplicateSeries(TimedRun& run, Channel channel, const SequenceReference& chosen, int firstBib, qint64 count)
{
    if (IsTooMany(run, count)) return true;
    QStringList bibs;
    for (qint64 i = 0; i < count; ++i) bibs << (firstBib < 1 ? QString() : NormalBib(QString::number(firstBib + i)));
    const auto source = FindSource(run, channel, chosen);
    return !source || Change::Commit(run, [&](Change& change) { AddDuplicates(run, change, *source, bibs); });
}

// ---- Starts of many boats

// Whoever was marked absent, gave up or has a time keeps that, and the beaten of a knock-out are out. But what was entered
// since that start may be taken back, and then the boat has it.
static bool MayStart(const TimedRun& run, int start, const BibTime& boat, QStringList& kept)
{
    const bool isOut = run.remaining.beaten.contains(boat.bib);
    if (boat.time == ChronoNone && !isOut) return true;
    kept << boat.bib;
    return !isOut && boat.StartTime() == 0 && boat.isEntered && TimeBetween(start, run.entries[boat.bib].hour) >= 0;
}

// It has its result from an earlier start. Who was absent then may be so now.
static bool HasFormerResult(const TimedRun& run, int start, const BibTime& boat)
{
    return boat.time != ChronoNone && boat.time != ChronoAbsent && !run.remaining.beaten.contains(boat.bib) &&
           boat.StartTime() > 0 && TimeBetween(boat.StartTime(), start) > 0;
}

static void LogKept(TimedRun& run, const QStringList& bibs)
{
    if (!bibs.isEmpty())
        run.listener.Log("Sans nouveau départ, car ils ont un résultat ou sont éliminés : dossards " + bibs.join(", "));
}

QString GetRestartQuestion(TimedRun& run, const SequenceReference& chosen, int firstBib, int lastBib)
{
    const auto source = GetSource(run, Channel::Start, chosen);
    std::vector<int> again;
    for (const int bib : run.results.FindBibs(firstBib, lastBib))
        if (source && HasFormerResult(run, source->time, {run, QString::number(bib)})) again.push_back(bib);
    std::ranges::sort(again);
    return again.empty() ? QString()
                         : "Dossards qui ont déjà un résultat, d'un départ précédent : " + RangesOf(again) +
                               ".\nRepartent-ils avec les autres ? Ce résultat est alors effacé.";
}

// Without an impulse of its own a wave would silently have the hour of the one before.
QString GetSameGunQuestion(TimedRun& run, const SequenceReference& chosen, int firstBib, int lastBib)
{
    const auto source = GetSource(run, Channel::Start, chosen);
    if (!source || source->time <= 0) return {};
    std::vector<int> others;
    for (const Sequence& row : run.Sequences(Channel::Start).WithTime(source->time))
        if (const int bib = LeadingInt(row.bib);
            row.provenance == Provenance::Duplicate && bib > 0 && (bib < firstBib || bib > lastBib))
            others.push_back(bib);
    std::ranges::sort(others);
    return others.empty() ? QString()
                          : QString("Déjà partis avec cette impulsion, à %1 : dossards %2.\nCeux que vous avez choisis "
                                    "sont-ils partis au même signal ?")
                                .arg(FormatChrono(source->time, "%2hh%2m:%2s"), RangesOf(others));
}

// Whoever names only the beaten means those who lost last: they race for the places, and the others stay out.
static QStringList GetLastBeaten(const TimedRun& run, const QStringList& beaten)
{
    std::map<int, QStringList> byContest;
    for (const QString& bib : beaten) byContest[GetLastContest(run.results.All(), run.results.FindRow(bib))] << bib;
    return byContest.empty() ? QStringList() : byContest.rbegin()->second;
}

bool MassStart(TimedRun& run, const SequenceReference& chosen, int firstBib, int lastBib, bool withFormerResults)
{
    const auto source = FindSource(run, Channel::Start, chosen);
    if (!source || IsTooMany(run, qint64(lastBib) - firstBib + 1)) return true;
    const QSet<int> entered = run.results.FindBibs(firstBib, lastBib);
    std::vector<int> missing, again;
    QStringList bibs, kept, beaten;
    for (int number = std::max(firstBib, 1); number <= lastBib; ++number) {
        const BibTime boat(run, QString::number(number));
        if (!entered.contains(number)) missing.push_back(number);
        else if ((withFormerResults && HasFormerResult(run, source->time, boat)) ||
                 MayStart(run, source->time, boat, kept) || FindStatus(run, boat.bib)) {
            bibs << boat.bib;
            if (boat.StartTime() > 0 && boat.StartTime() != source->time) again.push_back(number);
        } else if (boat.time == ChronoNone) beaten << boat.bib;
    }
    if (bibs.isEmpty())
        for (const QString& bib : bibs = GetLastBeaten(run, beaten)) kept.removeOne(bib);
    LogKept(run, kept);
    if (!again.empty()) run.listener.Log("Ils étaient partis et repartent : dossards " + RangesOf(again));
    if (!missing.empty()) run.listener.Log("Sans départ, car ils ne sont pas inscrits : dossards " + RangesOf(missing));
    if (bibs.isEmpty()) return Refuse(run, "Aucun bateau à faire partir parmi ces dossards !"), true;
    return Change::Commit(run, [&](Change& change) { AddDuplicates(run, change, *source, bibs, true); });
}

static bool IsOfWave(const CSqlTableHeureChrono& starts, const Sequence& row)
{
    return row.provenance == Provenance::Duplicate || starts.FindSeq(row.seq + 1) >= 0;
}

std::optional<Sequence> FindGun(TimedRun& run, int seq)
{
    const CSqlTableHeureChrono& starts = run.Sequences(Channel::Start);
    const auto row = starts.WithSeq(seq);
    return row && row->provenance != Provenance::Duplicate && IsOfWave(starts, *row) ? row : std::nullopt;
}

// All that started with this impulse. Its own hour is no longer what the device measured.
bool MoveWave(TimedRun& run, Change& change, int oldTime, int newTime)
{
    const CSqlTableHeureChrono& starts = run.Sequences(Channel::Start);
    QSet<QString> moved;
    for (Sequence& row : starts.WithTime(oldTime)) {
        if (!IsOfWave(starts, row)) continue;
        row.noted = row.Pressed();
        row.time = newTime;
        if (row.provenance != Provenance::Duplicate) row.provenance = Provenance::Manual;
        change.BackUp(row);
        change.Link(row);
        moved << row.bib << row.formerBib; // of one that was absent, and came in
    }
    for (const Sequence& row : run.GetAll(Channel::Finish)) // they are listed in this order
        if (moved.contains(row.bib)) change.Retime(Channel::Finish, row.bib);
    return !moved.isEmpty();
}

bool ChangeMassStart(TimedRun& run, int oldTime, int newTime)
{
    if (newTime == ChronoNone) return run.listener.Beep(), true;
    if (newTime == oldTime) return true;
    bool hasMoved = false;
    const bool stored =
        Change::Commit(run, [&](Change& change) { hasMoved = MoveWave(run, change, oldTime, newTime); });
    if (!hasMoved) Refuse(run, "Aucun Départ en Masse à cette heure !\nChangement Heure Masse Impossible !");
    return stored;
}

// ---- Theoretical starts

static std::vector<Sequence> GetPlannedStarts(TimedRun& run, int firstBib, int lastBib)
{
    QStringList kept;
    std::vector<int> unplanned;
    const CSqlTableChrono& results = run.results.All();
    const int bibs = results.GetColumnIndex("Dossard"), times = results.GetRunColumn("Heure_depart", run.number);
    std::vector<Sequence> starts;
    for (int row = 0; row < results.GetNbRows(); ++row) {
        const int bib = results.GetCellInt(row, bibs), time = results.GetCellInt(row, times);
        if (bib < firstBib || bib > lastBib) continue;
        if (time <= 0) unplanned.push_back(bib);
        else if (MayStart(run, time, {run, QString::number(bib)}, kept))
            starts.push_back({Channel::Start, time, Provenance::Theoretical, QString::number(bib), -1, -1, run.number});
    }
    LogKept(run, kept);
    std::ranges::sort(unplanned);
    if (!unplanned.empty())
        run.listener.Log("Sans départ, car la liste de départ n'a pas leur heure : dossards " + RangesOf(unplanned));
    std::ranges::stable_sort(starts, {}, &Sequence::time);
    return starts;
}

bool GenerateTheoreticalStarts(TimedRun& run, const SequenceReference& chosen, int firstBib, int lastBib)
{
    const QString impossible = "\nGénération des Départs Théoriques Impossible !";
    const auto source = FindSource(run, Channel::Start, chosen);
    if (!source) return true;
    if (source->time < 0) return run.out.Refuse("Heure de départ sélectionnée non correcte !" + impossible), true;
    if (lastBib < firstBib) return run.out.Refuse("Borne Dossard Début et Fin non correcte !" + impossible), true;
    const std::vector<Sequence> starts = GetPlannedStarts(run, firstBib, lastBib);
    if (starts.empty())
        return run.out.Refuse(
                   "Ces dossards n'ont pas d'heure dans la liste de départ, ou ont déjà un résultat !" + impossible),
               true;

    return Change::Commit(run, [&](Change& change) {
        run.RaiseLastSeq(run.store.GetLastSeq());
        for (Sequence row : starts) {
            row.seq = run.NextSeq();
            EnterImpulse(change, {row});
            ShareCommonStart(run, change, row);
        }
    });
}
