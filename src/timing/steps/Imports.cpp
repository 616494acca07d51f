#include "timing/steps/Imports.h"
#include "core/Number.h"
#include "core/Text.h"
#include "timing/impulses/NetTime.h"
#include "timing/run/KeptModes.h"
#include "timing/steps/Change.h"
#include "timing/steps/Intake.h"
#include "timing/steps/Loading.h"
#include "timing/steps/Proposals.h"
#include "timing/steps/Rebuild.h"
#include "timing/steps/Relinking.h"

// ---- From a backup file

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

// Loaded before, it has nothing to add: what was corrected since stands in the run's own.
static Backup ReadLatest(const TimedRun& run, const QStringList& lines)
{
    const auto impulses = [](const Backup& backup) {
        std::set<std::tuple<Channel, int, QString>> all;
        for (const Sequence& row : backup.rows) all.emplace(row.channel, row.time, row.bib);
        return all;
    };
    const Backup backup = ReadBackup(lines, run.number),
                 own = ReadBackup(ReadWholeLines(run.out.backup.GetPath()).value_or(QStringList()), run.number);
    return std::ranges::includes(impulses(own), impulses(backup)) && !backup.rows.empty() ? own : backup;
}

// An older file tells lanes alone, but who has given boats their passages at the points has seen their splits.
static TimingModes GetModes(const TimedRun& run, const Backup& backup)
{
    TimingModes modes = run.modes;
    const auto isSplit = [](const Sequence& row) { return IsInter(row.channel) && !row.bib.isEmpty(); };
    if (!modes.IsParallel() && std::ranges::any_of(backup.rows, isSplit)) modes.Set(Mode::InterTimes, true);
    modes.Take(backup.modes);
    return modes;
}

// The device may have told it before the file was there, as soon as it was connected.
static void TakeKeptOut(TimedRun& run, const Backup& backup)
{
    for (const Sequence& row : std::exchange(run.keptOut, {})) {
        const auto isBefore = [&](const Sequence& line) {
            return line.SentTime() == 0 || TimeBetween(line.SentTime(), row.time) > 0;
        };
        if (std::ranges::all_of(backup.rows, isBefore)) AddImpulse(run, row);
    }
}

bool ImportSequences(TimedRun& run, const QString& path)
{
    const auto lines = ReadWholeLines(path);
    if (!lines)
        return run.out.Refuse("Ouverture du fichier de Sauvegarde des Impulsions " + path + " Impossible !!!"), true;

    const Backup backup = ReadLatest(run, *lines);
    if (!backup.rows.empty() && !SetLoadedModes(run, GetModes(run, backup))) return false;
    if (!FollowDatabase(run)) return false;
    const auto rebuild = [&](Change& change) { Rebuild(run, change, backup); };
    if ((!backup.rows.empty() || !backup.entries.empty() || backup.hasNetTimes) && !Change::Commit(run, rebuild))
        return false;

    for (ChannelState& channel : run.channels) channel.bibText.clear(); // of a boat that has passed by now, perhaps
    ProposeBibs(run);
    for (const Sequence& row : backup.rows) // a device that repeats them now has nothing new
        if (const int sent = row.SentTime()) run.channels[row.channel].heard.insert(sent);
    if (!backup.rows.empty()) {
        run.clock.AwaitHour(false); // the run goes on
        if (OpenLights(run)) TakeKeptOut(run, backup);
    }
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
            row.isProposed = false;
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
