#include "timing/steps/Imports.h"
#include "core/Number.h"
#include "core/Text.h"
#include "timing/steps/Intake.h"
#include "timing/steps/Loading.h"
#include "timing/steps/Proposals.h"

// ---- From a backup file

namespace {

/// Gives the lines of a file their places among the sequences that are there.
class Replay {
public:
    Replay(TimedRun& run, Change& change) : run(run), change(change) {}

    void Enter(const Sequence& line)
    {
        Impulse impulse{line, GetTwin(line)};
        Number(impulse);
        Sequence& row = impulse.row;
        if (const auto before = run.Sequences(row.channel).WithSeq(row.seq)) {
            const bool isCorrection = before->bib != row.bib || before->time != row.time;
            row.formerBib = isCorrection ? before->bib : before->formerBib;
            row.reserve = before->reserve;
        }
        EnterImpulse(change, impulse);
    }

private:
    // A twin stands just before its row, in the same group; a duplicate never had one.
    std::optional<Channel> GetTwin(const Sequence& line) const
    {
        if (line.seq % seqStep == 0 || line.provenance == Provenance::Duplicate) return {};
        return run.modes.GetTwin(line.channel);
    }

    bool IsOfAnother(Channel channel, int seq) const
    {
        return std::ranges::any_of(
            allChannels, [&](Channel other) { return other != channel && run.Sequences(other).FindSeq(seq) >= 0; });
    }

    // A number that an impulse of another channel has taken since is left to it.
    void Number(Impulse& impulse)
    {
        const Sequence& row = impulse.row;
        if (row.seq < 0) return impulse.Number(run.NextSeq());
        if (!IsOfAnother(row.channel, row.seq) && !IsOfAnother(impulse.twin.value_or(row.channel), impulse.FirstSeq()))
            return;
        int& other = moved[row.channel][row.seq]; // where the corrections of that line go too
        if (other == 0) other = run.NextSeq();
        impulse.Number(other);
    }

    TimedRun& run;
    Change& change;
    PerChannel<QHash<int, int>> moved;
};

}

QString GetImportQuestion(const QString& path, int run)
{
    const Backup backup = ReadBackup(ReadWholeLines(path).value_or(QStringList()), run);
    if (run == 1 || backup.hasMarks || backup.rows.empty()) return {};
    return QString("Ce fichier ne dit pas de quelle manche sont ses impulsions.\nLes charger dans la manche %1 ?")
        .arg(run);
}

bool ImportSequences(TimedRun& run, const QString& path)
{
    const auto lines = ReadWholeLines(path);
    if (!lines)
        return run.out.Refuse("Ouverture du fichier de Sauvegarde des Impulsions " + path + " Impossible !!!"), true;

    const Backup backup = ReadBackup(*lines, run.number);
    const auto replay = [&](Change& change) {
        run.RaiseLastSeq(run.store.GetLastSeq());
        for (const Sequence& row : backup.rows) run.RaiseLastSeq(row.seq);
        Replay replay(run, change);
        for (const Sequence& row : backup.rows) replay.Enter(row);
        change.RetimeAll();
    };
    if ((!backup.rows.empty() || backup.hasNetTimes) && !Change::Commit(run, replay)) return false;

    run.listener.Log(
        QString("Importation : %1 lignes reprises, %2 ignorées").arg(backup.rows.size()).arg(backup.nbSkipped));
    if (backup.rows.empty())
        run.out.Refuse(
            QString("Ce fichier ne contient aucune impulsion de la manche %1.").arg(run.number), "Information");
    else FillEmptyBoxes(run);
    return true;
}

// ---- From another run

bool CopySequences(TimedRun& run, Channel channel, const QString& competition, const QString& otherRun)
{
    if (!IsNumber(competition.trimmed()) || !IsNumber(otherRun.trimmed())) return run.listener.Beep(), true;
    const bool stored = Change::Commit(run, [&](Change& change) {
        run.RaiseLastSeq(run.store.GetLastSeq());
        for (Sequence row : SequenceStore(run.base.driver, LeadingInt(competition)).Read(LeadingInt(otherRun))) {
            if (row.channel != channel) continue;
            row.run = run.number;
            row.seq = run.NextSeq();
            change.Put(row);
            change.BackUp(row);
        }
    });
    if (stored) FillLists(run);
    return stored;
}
