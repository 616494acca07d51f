#pragma once
#include "timing/impulses/Entry.h"
#include "timing/impulses/FileOwner.h"
#include "timing/impulses/Sequence.h"
#include "timing/impulses/SyncedFile.h"
#include <QHash>
#include <vector>

/// How a run is timed.
struct ModeNames {
    QString lanes{};
    QStringList changes{};
    bool operator==(const ModeNames&) const = default;
};

/// The file from which a competition's runs can be rebuilt without their database. After the line of its owner, fields end
/// with a tabulation:
///
///     1   D        10h00:00.000   7   1000    a sequence, new or corrected: counter, channel, provenance, time, bib, Seq
///     2   *   *    1:23.45        7           a net time, for people only
///     #   Manche   2                          what follows is of this run; in older files at first of run 1
///     #   Couloirs   Totale                   the sequences that follow are in such lanes; nothing: in none any more
///     #   Modes   Inter, Relais               what else is not as at first; nothing: all is
///     #   Effacement   D                      the run was cleared, or one of its channels
///     #   Saisie   10h05:00.000   Dsq   7   2000   what a person decided at that hour, after that Seq; and 1 over its time
///     #   Ignorée      A   10h01:00.000  rebond  an impulse that a light or the bounce delay kept out, for people only
class BackupFile {
public:
    bool Open(const QString& path, const FileOwner& owner);
    QString GetPath() const { return file.GetPath(); }
    void Add(const Sequence& row);
    void AddNetTime(int run, const QString& time, const QString& bib);
    void AddEntry(int run, const QString& bib, const Entry& entry); // one that was withdrawn has no time
    void AddIgnored(const Sequence& row, const QString& reason);
    void AddClear(int run, std::optional<Channel> only);
    ModeNames modes{}; // of the next sequences
    ModeNames GetModes(int run) const { return modesOfRuns.value(run); }

    /// What it lacks of a run, which was timed while the disk of the file was missing.
    void Complete(int run, const std::vector<Sequence>& rows, const QHash<QString, Entry>& entries);
    bool Sync(); // what was added goes to the disk; after a failure nothing more does

    /// Since the run was last cleared. A database that has lost these numbers must not give them again: the file could not
    /// tell the new impulses from corrections of the old ones.
    int GetLastSeq(int run) const { return lastSeqs.value(run); }
    bool Lacks(const Sequence& row) const { return isOn && row.seq > GetLastSeq(row.run); } // as after a crash

private:
    void Note(const QString& line);
    void AddLine(int run, const QString& line);

    SyncedFile file;
    bool isOn = false;
    int markedRun = 1;
    QHash<int, int> lastSeqs;
    QHash<int, ModeNames> modesOfRuns;
    QStringList lines;
};

/// What such a file says about one run.
struct Backup {
    std::vector<Sequence> rows; // in the order of the lines, without those that a clear took away; some have no Seq
    std::vector<std::pair<QString, Entry>> entries; // by bib, in the order of the lines
    ModeNames modes;
    bool hasNetTimes = false;
    bool hasMarks = false; // an older file has none, whatever its run: it is taken whole
};
Backup ReadBackup(const QStringList& lines, int run);
