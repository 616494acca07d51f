#include "timing/steps/Duplication.h"
#include "timing/steps/Intake.h"
#include "timing/steps/Proposals.h"

static void Refuse(TimedRun& run, const QString& text)
{
    run.listener.Beep();
    run.out.Refuse(text);
}

std::optional<SequenceReference> GetReference(
    TimedRun& run, Channel channel, int seq, SequenceReference::Purpose purpose)
{
    static constexpr const char* purposes[] = {
        "Duplication", "Changement Heure Masse", "Génération des Départs Théoriques"};
    if (const auto row = run.Sequences(channel).SelectedOrLast(seq))
        return {{row->seq, row->Number(), FormatChrono(row->time, sequenceTimeFormat)}};
    Refuse(run,
        QString("Aucune Impulsion %1 !\n%2 Impossible !").arg(channelNames[channel].ofImpulse, purposes[int(purpose)]));
    return {};
}

static std::optional<Sequence> FindSource(TimedRun& run, Channel channel, const SequenceReference& chosen)
{
    const CSqlTableHeureChrono& table = run.Sequences(channel);
    const auto source =
        chosen.number == chosen.seq / seqStep ? table.WithSeq(chosen.seq) : table.FirstOfGroup(chosen.number);
    if (!source)
        Refuse(run,
            QString("La séquence n°%1 n'est pas une séquence %2 !\nDuplication Impossible !")
                .arg(chosen.number)
                .arg(channelNames[channel].ofImpulse));
    return source;
}

// ---- Duplicates

// After the last row of the group in any channel, which only the database knows. Bibs below 1 are none.
static void AddDuplicates(TimedRun& run, Change& change, Sequence row, int firstBib, qint64 count)
{
    row.seq = std::max(row.seq, run.store.GetLastOfGroup(row));
    if (row.seq % seqStep + count >= seqStep)
        return Refuse(run, "Une séquence ne peut pas avoir plus de 999 duplications !\nDuplication Impossible !");
    row.provenance = Provenance::Duplicate;
    for (qint64 i = 0; i < count; ++i) {
        ++row.seq;
        row.bib = firstBib < 1 ? QString() : NormalBib(QString::number(firstBib + i));
        if (row.channel == Channel::Start) change.Link(row);
        else change.Put(row);
        if (row.channel == Channel::Finish) change.Retime(row.channel, row.bib);
        change.BackUp(row);
    }
}

void ShareCommonStart(TimedRun& run, Change& change, const Sequence& row)
{
    if (row.channel != Channel::Start || !run.modes.IsOn(Mode::ParallelSimple)) return;
    if (run.Sequences(Channel::Start).FindSeq(row.seq + 1) < 0) AddDuplicates(run, change, row, 0, 1);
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
    if (!Change::Commit(run, [&](Change& change) { AddDuplicates(run, change, *source, 0, 1); })) return false;
    if (run.toShow[channel]) run.toShow[channel]->awaitsBib = true;
    return true;
}

bool DuplicateSeries(TimedRun& run, Channel channel, const SequenceReference& chosen, int firstBib, qint64 count)
{
    const auto source = FindSource(run, channel, chosen);
    return !source ||
           Change::Commit(run, [&](Change& change) { AddDuplicates(run, change, *source, firstBib, count); });
}

// ---- Mass starts

static bool IsTyped(const TimedRun& run, const QString& bib) // its time, or that it was disqualified
{
    const CSqlTableChrono& results = run.results.All();
    return !results.IsCellNull(run.results.FindRow(bib), results.GetRunColumn("Modif_manuel", run.number));
}

// The impulse itself keeps what was measured: only its duplicates move.
bool ChangeMassStart(TimedRun& run, int oldTime, int newTime)
{
    if (newTime == ChronoNone) return run.listener.Beep(), true;
    if (newTime == oldTime) return true;
    return Change::Commit(run, [&](Change& change) {
        QSet<QString> moved;
        for (Sequence row : run.Sequences(Channel::Start).GetAll()) {
            if (row.time != oldTime || row.provenance != Provenance::Duplicate) continue;
            row.time = newTime;
            change.BackUp(row);
            if (!IsTyped(run, row.bib)) {
                change.Move(row);
                moved << row.bib;
            } else {
                change.Put(row);
                change.RetimeSplits(row.bib);
            }
        }
        for (const Sequence& row : run.Sequences(Channel::Finish).GetAll()) // they are listed in this order
            if (moved.contains(row.bib)) change.Retime(row.channel, row.bib);
    });
}

// ---- Theoretical starts

static std::vector<Sequence> GetPlannedStarts(const TimedRun& run, int firstBib, int lastBib)
{
    const CSqlTableChrono& results = run.results.All();
    const int bibs = results.GetColumnIndex("Dossard"), times = results.GetRunColumn("Heure_depart", run.number);
    std::vector<Sequence> starts;
    for (int row = 0; row < results.GetNbRows(); ++row) {
        const int bib = results.GetCellInt(row, bibs), time = results.GetCellInt(row, times);
        if (bib >= firstBib && bib <= lastBib && time > 0)
            starts.push_back({Channel::Start, time, Provenance::Theoretical, QString::number(bib), -1, -1, run.number});
    }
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

    const bool stored = Change::Commit(run, [&](Change& change) {
        run.RaiseLastSeq(run.store.GetLastSeq());
        for (Sequence row : GetPlannedStarts(run, firstBib, lastBib)) {
            row.seq = run.NextSeq();
            EnterImpulse(change, {row});
            ShareCommonStart(run, change, row);
        }
    });
    if (stored) FillEmptyBoxes(run);
    return stored;
}
