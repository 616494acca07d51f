#include "timing/steps/Corrections.h"
#include "core/Number.h"
#include "core/Text.h"
#include "timing/steps/Change.h"

// In a parallel race the times come from the twins, which follow the intermediate rows that stand for them.
static void Correct(TimedRun& run, Change& change, const Sequence& row)
{
    const auto channel = run.modes.GetTwin(row);
    if (auto twin = channel ? run.Sequences(*channel).WithSeq(row.seq - 1) : std::nullopt) {
        twin->formerBib = std::exchange(twin->bib, row.bib);
        twin->time = row.time;
        change.Link(*twin);
    }
    change.Link(row);
}

// The first member of the team who has no time yet, else the one after the last: "12" becomes "12B".
static QString WithMemberLetter(TimedRun& run, const QString& bib)
{
    const int team = IsNumber(bib) ? run.results.FindRow(bib) : -1;
    if (team < 0) return bib;
    run.base.LoadResultatEquipe(run.competition, run.results.All().GetCell(team, "Code_coureur"));
    const CSqlTable& members = *run.base.GetTable("Resultat_Equipe");
    QChar letter = 'A';
    for (int row = 0; row < members.GetNbRows(); ++row) {
        const QString member = members.GetCell(row, "Numero");
        if (members.GetCellInt(row, "Tps_chrono") < 1) return NormalBib(bib + member);
        if (!member.isEmpty()) letter = QChar(member[0].unicode() + 1);
    }
    return NormalBib(bib + letter);
}

static void SendStartCorrection(TimedRun& run, const Sequence& row)
{
    if (row.channel != Channel::Start) return;
    if (!IsOuvreur(row.bib))
        run.out.SendLogged({run.number, 'd', LeadingInt(row.bib), row.time, Provenance::Manual.unicode()});
    if (!IsOuvreur(row.formerBib) && row.formerBib != row.bib)
        run.out.SendLogged({run.number, '$', LeadingInt(row.formerBib), 0, -1});
}

bool EditBib(TimedRun& run, Channel channel, int seq, const QString& text)
{
    auto row = run.Sequences(channel).WithSeq(seq);
    if (!row) return true;
    row->formerBib = std::exchange(row->bib, NormalBib(text));
    const bool isOfRelay = channel == Channel::Finish && run.modes.IsOn(Mode::Relay);
    const bool stored = Change::Commit(run, [&](Change& change) {
        if (isOfRelay) row->bib = WithMemberLetter(run, row->bib);
        Correct(run, change, *row);
        if (isOfRelay) change.BackUp(*row);
        else change.Report(*row);
    });
    if (stored) SendStartCorrection(run, *row);
    return stored;
}

bool EditTime(TimedRun& run, Channel channel, int seq, const QString& text)
{
    auto row = run.Sequences(channel).WithSeq(seq);
    if (!row || !row->CanEditTime()) return true;
    row->time = ParseHour(text);
    if (row->time == ChronoNone && !text.trimmed().isEmpty()) return run.listener.Beep(), true; // a slip erases nothing
    row->formerBib = row->bib;
    return Change::Commit(run, [&](Change& change) {
        Correct(run, change, *row);
        change.Report(*row);
    });
}

bool CancelLastBib(TimedRun& run, Channel channel)
{
    const CSqlTableHeureChrono& table = run.Sequences(channel);
    const int last = table.FindLastWithBib(table.GetNbRows());
    if (last < 0) return run.listener.Beep(), true;
    Sequence row = table.At(last);
    row.formerBib = std::exchange(row.bib, {});
    const bool stored = Change::Commit(run, [&](Change& change) {
        Correct(run, change, row);
        change.BackUp(row);
    });
    if (!stored) return false;
    if (!IsInter(channel)) run.BibText(channel) = row.formerBib;
    SendStartCorrection(run, row);
    return true;
}

bool ValidateFinish(TimedRun& run, int seq)
{
    auto row = run.Sequences(Channel::Finish).SelectedOrLast(seq);
    if (!row) return run.listener.Beep(), true;
    row->formerBib = "V";
    return Change::Commit(run, [&](Change& change) { change.Put(*row); });
}
