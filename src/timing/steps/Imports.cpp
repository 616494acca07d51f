#include "timing/steps/Imports.h"
#include "core/Number.h"
#include "core/Text.h"
#include "timing/impulses/NetTime.h"
#include "timing/impulses/Replay.h"
#include "timing/steps/Intake.h"
#include "timing/steps/Loading.h"
#include "timing/steps/Proposals.h"
#include "timing/steps/Relinking.h"

// ---- From a backup file

static std::vector<Impulse> Place(TimedRun& run, const std::vector<Sequence>& rows)
{
    std::vector<Impulse> lines;
    run.RaiseLastSeq(run.store.GetLastSeq());
    for (Sequence row : rows) {
        run.RaiseLastSeq(row.seq);
        if (row.seq % seqStep != 0) row.twin = run.modes.GetTwin(row.channel);
        lines.push_back({row});
    }
    PlaceLines(lines, run.store.Read(run.number), [&] { return run.NextSeq(); }); // those of other computers too
    return lines;
}

// Of two decisions for a boat the later one stands, and so does one that was taken back at a desk since.
static void TakeUpEntry(TimedRun& run, Change& change, const QString& bib, const Entry& entry)
{
    const auto known = run.entries.constFind(bib);
    if (bib.isEmpty() || (known != run.entries.cend() && TimeBetween(entry.hour, known->hour) > 0)) return;
    const qint64 hour = run.GetHour(entry.hour);
    if (run.words.Get(LeadingInt(bib), LastWords::Time) > hour + LastWords::onItsWay) return;
    change.Enter(bib, entry.time == ChronoNone ? std::nullopt : std::optional(entry), hour);
}

// The boxes did not know the boats of the file when they proposed them for others.
static void DropProposed(TimedRun& run, Change& change, const std::vector<Impulse>& lines)
{
    QHash<int, QString> bibs; // by Seq
    std::set<int> proposed = run.proposed;
    for (const Impulse& line : lines) {
        bibs.insert(line.row.seq, line.row.bib);
        proposed.erase(line.row.seq);
    }
    const QStringList known = bibs.values();
    for (const int seq : proposed) {
        auto row = run.WithSeq(seq);
        if (!row || row->bib.isEmpty() || !known.contains(row->bib)) continue;
        row->bib.clear();
        row->formerBib.clear();
        change.Link(*row);
        change.BackUp(*row);
    }
}

static void Replay(TimedRun& run, Change& change, const Backup& backup)
{
    change.isReplay = true;
    std::vector<Impulse> lines = Place(run, backup.rows);
    DropProposed(run, change, lines);
    for (auto [bib, entry] : backup.entries) {
        const int last = entry.seq;
        for (size_t i = 0; i < lines.size(); ++i) // which may have moved
            if (backup.rows[i].seq <= last) entry.seq = std::max(entry.seq, lines[i].row.seq);
        TakeUpEntry(run, change, bib, entry);
    }
    for (Impulse& line : lines) {
        Sequence& row = line.row;
        if (const auto before = run.Sequences(row.channel).WithSeq(row.seq)) {
            const bool isCorrection = before->bib != row.bib || before->time != row.time;
            row.formerBib = isCorrection ? before->bib : before->formerBib;
            row.reserve = before->reserve;
            row.takenFrom = before->takenFrom;
        }
        EnterImpulse(change, line);
    }
    change.RetimeAll();
}

QString GetImportQuestion(const TimedRun& run, const QString& path)
{
    if (const QString other = FileOwner(run.base).FindOther(path); !other.isEmpty())
        return "Ce fichier est de " + other + ".\nCharger quand même ses impulsions dans cette course ?";
    const Backup backup = ReadBackup(ReadWholeLines(path).value_or(QStringList()), run.number);
    if (run.number == 1 || backup.hasMarks || backup.rows.empty()) return {};
    return QString("Ce fichier ne dit pas de quelle manche sont ses impulsions.\nLes charger dans la manche %1 ?")
        .arg(run.number);
}

static size_t CountImpulses(const Backup& backup)
{
    std::set<std::pair<int, int>> all; // the other lines are corrections
    for (const Sequence& row : backup.rows) all.emplace(row.seq, row.SentTime());
    return all.size();
}

bool ImportSequences(TimedRun& run, const QString& path)
{
    const auto lines = ReadWholeLines(path);
    if (!lines)
        return run.out.Refuse("Ouverture du fichier de Sauvegarde des Impulsions " + path + " Impossible !!!"), true;

    const Backup backup = ReadBackup(*lines, run.number);
    const auto lanes = TimingModes::FindLanes(backup.lanes);
    if (lanes && !backup.rows.empty() && !run.modes.IsOn(*lanes) && !SetLoadedMode(run, *lanes, true)) return false;
    const auto replay = [&](Change& change) { Replay(run, change, backup); };
    if ((!backup.rows.empty() || !backup.entries.empty() || backup.hasNetTimes) && !Change::Commit(run, replay))
        return false;

    for (ChannelState& channel : run.channels) channel.bibText.clear(); // of a boat that has passed by now, perhaps
    ProposeBibs(run);
    for (const Sequence& row : backup.rows) // a device that repeats them now has nothing new
        if (const int sent = row.SentTime()) run.channels[row.channel].heard.insert(sent);
    AskForWords(run); // what was decided elsewhere about times that were not here yet
    LogEntries(run);
    run.listener.Log(QString("Manche reconstruite : %1 impulsions").arg(CountImpulses(backup)));
    if (backup.rows.empty())
        run.out.Refuse(
            QString("Ce fichier ne contient aucune impulsion de la manche %1.").arg(run.number), "Information");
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
            row.takenFrom = 0;
            change.Put(row);
            change.BackUp(row);
        }
    });
    if (!stored) return false;

    FillLists(run);
    // Left in its box, a boat would lose its copied time to the next impulse.
    if (QString& box = run.BibText(channel); run.Sequences(channel).LinkedTo(NormalBib(box))) box.clear();
    ProposeBibs(run);
    return true;
}
