#include "timing/impulses/SqlTableHeureChrono.h"
#include <algorithm>
#include <ranges>

namespace {
enum Column {
    Event,
    Run,
    Seq,
    Origine,
    Heure,
    Source,
    Dossard,
    DossardAnc,
    Reserve,
    TakenFrom,
    Sent,
    Noted,
    Proposed,
    Twin
};
}

CSqlTableHeureChrono::CSqlTableHeureChrono(Channel channel, int competition)
    : CSqlTable("Resultat_Chrono"), channel(channel), competition(competition)
{
    AddColumn({CSqlLong(), "Code_evenement"});
    AddColumn({CSqlLong(), "Code_manche"});
    AddColumn({CSqlLong(), "Seq", {}, "Seq", 4});
    AddColumn({CSqlChar(1), "Origine"});
    AddColumn({CSqlChrono(), "Heure", QString("%ok0") + sequenceTimeFormat, "Heure", 10});
    AddColumn({CSqlChar(1), "Provenance", {}, "P", 2});
    AddColumn({CSqlChar(8), "Dossard", {}, "Dos", 4});
    AddColumn({CSqlChar(8), "Dossard_anc", {}, "Anc", 4});
    AddColumn({CSqlLong(), "Reserve"});
    AddColumn({CSqlLong(), "Seq_avant"});
    AddColumn({CSqlChrono(), "Heure_recue"});
    AddColumn({CSqlChrono(), "Heure_notee"});
    AddColumn({CSqlLong(), "Propose"});
    AddColumn({CSqlChar(1), "Origine_couloir"});
}

QString CSqlTableHeureChrono::GetCell(int row, int column) const
{
    const CSqlData* cell = GetCellData(row, column);
    if (cell && column == Seq) return cell->GetLong() > 0 ? QString::number(cell->GetLong() / seqStep) : QString();
    if (cell && column == Heure && cell->GetLong() == 0) return {};
    return CSqlTable::GetCell(row, column);
}

// ---- Finding

Sequence CSqlTableHeureChrono::At(int row) const
{
    return {channel,
        GetCellInt(row, Heure),
        ProvenanceOf(GetCell(row, Source)),
        GetCell(row, Dossard),
        IsCellNull(row, Reserve) ? -1 : GetCellInt(row, Reserve),
        GetCellInt(row, Seq),
        GetCellInt(row, Run),
        GetCell(row, DossardAnc),
        GetCellInt(row, TakenFrom),
        GetCellInt(row, Sent),
        GetCellInt(row, Noted),
        GetCellInt(row, Proposed) == 1,
        ChannelNamed(&ChannelNames::origin, GetCell(row, Twin))};
}

std::vector<Sequence> CSqlTableHeureChrono::GetAll() const
{
    std::vector<Sequence> all;
    for (int row = 0; row < GetNbRows(); ++row) all.push_back(At(row));
    return all;
}

int CSqlTableHeureChrono::FindPlace(qint64 seq) const
{
    const auto all = std::views::iota(0, GetNbRows());
    return int(std::ranges::partition_point(all, [&](int row) { return GetCellInt(row, Seq) < seq; }) - all.begin());
}

int CSqlTableHeureChrono::FindSeq(int seq) const
{
    const int row = FindPlace(seq);
    return row < GetNbRows() && GetCellInt(row, Seq) == seq ? row : -1;
}

std::optional<Sequence> CSqlTableHeureChrono::WithSeq(int seq) const
{
    const int row = FindSeq(seq);
    return row < 0 ? std::nullopt : std::optional(At(row));
}

// After a load that found a duplicate last, the groups no longer begin at a round number.
std::optional<Sequence> CSqlTableHeureChrono::FirstOfGroup(int number) const
{
    const int row = FindPlace(qint64(number) * seqStep);
    return row < GetNbRows() && At(row).Number() == number ? std::optional(At(row)) : std::nullopt;
}

std::optional<Sequence> CSqlTableHeureChrono::SelectedOrLast(int seq) const
{
    if (const auto selected = WithSeq(seq)) return selected;
    return GetNbRows() > 0 ? std::optional(At(GetNbRows() - 1)) : std::nullopt;
}

std::optional<Sequence> CSqlTableHeureChrono::SelectedOrLastWithHour(int seq) const
{
    if (const auto selected = WithSeq(seq); selected && selected->time > 0) return selected;
    for (int row = GetNbRows() - 1; row >= 0; --row)
        if (At(row).time > 0)
            return At(row > 0 && At(row).IsByHand() && AreOnePassage(At(row), At(row - 1)) ? row - 1 : row);
    return {};
}

std::vector<Sequence> CSqlTableHeureChrono::WithTime(int time, int within) const
{
    std::vector<Sequence> found;
    for (int row = 0; row < GetNbRows(); ++row)
        if (std::abs(GetCellInt(row, Heure) - time) <= within) found.push_back(At(row));
    return found;
}

std::optional<Sequence> CSqlTableHeureChrono::SentAt(int time) const
{
    for (int row = GetNbRows() - 1; row >= 0; --row)
        if ((GetCellInt(row, Heure) == time || GetCellInt(row, Sent) == time) && At(row).SentTime() == time)
            return At(row);
    return {};
}

int CSqlTableHeureChrono::FindLastWithBib(int end) const
{
    for (int row = end - 1; row >= 0; --row)
        if (!IsCellNull(row, Dossard)) return row;
    return -1;
}

std::optional<Sequence> CSqlTableHeureChrono::LinkedTo(const QString& bib) const
{
    return WithSeq(seqsOfBib.value(bib, -1));
}

std::optional<Sequence> CSqlTableHeureChrono::FirstWith(const QString& bib, int exceptSeq) const
{
    QList<int> seqs = seqsOfBib.values(bib);
    seqs.removeOne(exceptSeq);
    return seqs.isEmpty() ? std::nullopt : WithSeq(std::ranges::min(seqs));
}

// ---- Changing

void CSqlTableHeureChrono::Put(const Sequence& sequence)
{
    const int row = FindPlace(sequence.seq);
    if (FindSeq(sequence.seq) < 0) InsertRowAt(row, CSqlRecord());
    if (const QString before = GetCell(row, Dossard); before != sequence.bib) {
        seqsOfBib.remove(before, sequence.seq);
        if (!sequence.bib.isEmpty()) seqsOfBib.insert(sequence.bib, sequence.seq);
    }
    SetCellInt(row, Event, competition);
    SetCellInt(row, Run, sequence.run);
    SetCellInt(row, Seq, sequence.seq);
    SetCellString(row, Origine, QChar(channelNames[channel].origin));
    SetCellInt(row, Heure, sequence.time);
    SetCellString(row, Source, sequence.provenance);
    SetCellString(row, Dossard, sequence.bib);
    SetCellString(row, DossardAnc, sequence.formerBib);
    SetCellInt(row, Reserve, sequence.reserve);
    SetCellNull(row, Reserve, !sequence.HasReserve());
    SetCellInt(row, TakenFrom, sequence.takenFrom);
    SetCellInt(row, Sent, sequence.sent);
    SetCellInt(row, Noted, sequence.noted);
    SetCellInt(row, Proposed, sequence.isProposed);
    SetCellString(row, Twin, sequence.twin ? QString(QChar(channelNames[*sequence.twin].origin)) : QString());
}

void CSqlTableHeureChrono::Remove(int seq)
{
    const int row = FindSeq(seq);
    if (row < 0) return;
    seqsOfBib.remove(GetCell(row, Dossard), seq);
    RemoveRowAt(row);
}

void CSqlTableHeureChrono::Clear()
{
    RemoveAllRows();
    seqsOfBib.clear();
}
