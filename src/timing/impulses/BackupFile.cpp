#include "timing/impulses/BackupFile.h"
#include "core/Number.h"
#include "data/values/Chrono.h"
#include <algorithm>
#include <map>

namespace {
enum Field { Counter, Kind, Source, Time, Bib, Seq, Replaces, Noted = Replaces };
}

constexpr int highestSeq = 1'000'000'000; // the counter rises to it, and must be able to go on
static const QString runMark = "#\tManche\t", clearMark = "#\tEffacement", ignoredMark = "#\tIgnorée\t",
                     entryMark = "#\tSaisie\t", lanesMark = "#\tCouloirs\t", modesMark = "#\tModes\t";

static std::optional<int> RunMarkedBy(const QString& line)
{
    return line.startsWith(runMark) ? std::optional(LeadingInt(line.mid(runMark.size()))) : std::nullopt;
}

static void TakeModes(ModeNames& modes, const QString& line)
{
    if (line.startsWith(lanesMark)) modes.lanes = line.mid(lanesMark.size()).trimmed();
    if (line.startsWith(modesMark))
        modes.changes = line.mid(modesMark.size()).trimmed().split(", ", Qt::SkipEmptyParts);
}

// ---- Writing

static QString Numbered(const QStringList& fields)
{
    static int counter = 0; // since the program started
    return QString::number(++counter) + '\t' + fields.join('\t') + '\t';
}

bool BackupFile::Open(const QString& path, const FileOwner& owner)
{
    file.firstLine = owner.line;
    const auto stored = file.Open(path);
    markedRun = stored && stored->isEmpty() ? 0 : 1; // so that the run is the second line
    lastSeqs.clear();
    modesOfRuns.clear();
    for (const QString& line : stored.value_or(QStringList())) Note(line);
    return isOn = stored.has_value();
}

void BackupFile::Note(const QString& line)
{
    markedRun = RunMarkedBy(line).value_or(markedRun);
    int& last = lastSeqs[markedRun];
    if (line.startsWith(clearMark)) last = 0;
    TakeModes(modesOfRuns[markedRun], line);
    if (const int seq = LeadingInt(line.section('\t', Seq, Seq)); seq <= highestSeq) last = std::max(last, seq);
}

void BackupFile::Add(const Sequence& row)
{
    if (!isOn) return;
    const auto text = [](int time) { return FormatChrono(time, sequenceTimeFormat); };
    QStringList fields{
        channelNames[row.channel].line, row.provenance, text(row.time), row.bib, QString::number(row.seq)};
    if (row.time < 0) fields << text(row.noted);
    const ModeNames before = GetModes(row.run);
    if (before.lanes != modes.lanes) AddLine(row.run, lanesMark + modes.lanes);
    if (before.changes != modes.changes) AddLine(row.run, modesMark + modes.changes.join(", "));
    AddLine(row.run, Numbered(fields));
}

void BackupFile::AddNetTime(int run, const QString& time, const QString& bib)
{
    if (isOn) AddLine(run, Numbered({"*", "*", time, bib}));
}

void BackupFile::AddEntry(int run, const QString& bib, const Entry& entry)
{
    if (!isOn) return;
    const QString hour = FormatChrono(entry.hour, sequenceTimeFormat),
                  time = FormatChrono(entry.time, sequenceTimeFormat);
    AddLine(run,
        entryMark + QStringList{hour, time, bib, QString::number(entry.seq)}.join('\t') +
            (entry.replaces ? "\t1" : ""));
}

void BackupFile::AddIgnored(const Sequence& row, const QString& reason)
{
    const QString time = FormatChrono(row.time, sequenceTimeFormat);
    if (isOn) AddLine(row.run, ignoredMark + QStringList{channelNames[row.channel].line, time, reason}.join('\t'));
}

void BackupFile::AddClear(int run, std::optional<Channel> only)
{
    if (isOn) AddLine(run, only ? clearMark + '\t' + channelNames[*only].line : clearMark);
}

// What the lines make of each sequence: at every channel, a bib goes from one to the next.
static QHash<int, Sequence> GetLast(const std::vector<Sequence>& rows)
{
    QHash<int, Sequence> last;
    for (const Sequence& row : rows) {
        for (Sequence& other : last)
            if (other.channel == row.channel && other.bib == row.bib) other.bib.clear();
        last.insert(row.seq, row);
    }
    return last;
}

void BackupFile::Complete(int run, const std::vector<Sequence>& rows, const QHash<QString, Entry>& entries)
{
    if (!isOn) return;
    const int lastSeq = GetLastSeq(run);
    const Backup known = ReadBackup(ReadWholeLines(file.GetPath()).value_or(QStringList()), run);
    const QHash<int, Sequence> last = GetLast(known.rows);
    for (const Sequence& row : rows)
        if (const Sequence line = last.value(row.seq);
            line.channel != row.channel || line.time != row.time || line.bib != row.bib)
            Add(row);

    const std::map<QString, Entry> decided(known.entries.rbegin(), known.entries.rend()); // the last ones
    for (const auto& [bib, entry] : entries.asKeyValueRange())
        if (const auto line = decided.find(bib);
            entry.isStored && (line == decided.end() || line->second.hour != entry.hour))
            AddEntry(run, bib, entry);
    lastSeqs[run] = lastSeq; // what a crash left half done is still to be repeated by its device
}

void BackupFile::AddLine(int run, const QString& line)
{
    if (std::exchange(markedRun, run) != run) lines << runMark + QString::number(run);
    lines << line;
    Note(line);
}

bool BackupFile::Sync() { return lines.isEmpty() || (isOn = file.Append(std::exchange(lines, {}))); }

// ---- Reading

namespace {

std::optional<Sequence> SequenceOf(const QStringList& fields, int run)
{
    const auto channel = ChannelNamed(&ChannelNames::line, fields.value(Kind).trimmed());
    const int seq = LeadingInt(fields.value(Seq));
    if (!channel || fields.size() <= Time || seq > highestSeq) return {};
    return Sequence{.channel = *channel,
        .time = ParseChrono(fields[Time], sequenceTimeFormat),
        .provenance = ProvenanceOf(fields[Source].trimmed()),
        .bib = NormalBib(fields.value(Bib)),
        .seq = seq >= seqStep ? seq : -1,
        .run = run,
        .noted = ParseChrono(fields.value(Noted), sequenceTimeFormat)};
}

std::pair<QString, Entry> EntryOf(const QStringList& fields)
{
    const auto timeAt = [&](Field field) { return ParseChrono(fields.value(field), sequenceTimeFormat); };
    return {NormalBib(fields.value(Bib)),
        {timeAt(Time), LeadingInt(fields.value(Seq)), timeAt(Source), fields.value(Replaces) == "1"}};
}

bool IsMark(const QString& line) { return line.startsWith("#\t"); }

/// A clear acts only once timing went on after it, so that a mistaken one can be undone from the file.
struct Clears {
    QStringList channels; // one without a channel clears them all
    std::ptrdiff_t nbEntries = 0;

    void Apply(Backup& backup)
    {
        for (const QString& only : std::exchange(channels, {}))
            std::erase_if(backup.rows,
                [&](const Sequence& row) { return only.isEmpty() || only == channelNames[row.channel].line; });
        backup.entries.erase(backup.entries.begin(), backup.entries.begin() + std::exchange(nbEntries, 0));
    }
};

}

Backup ReadBackup(const QStringList& lines, int run)
{
    Backup backup{.rows = {}, .entries = {}, .modes = {}, .hasMarks = std::ranges::any_of(lines, IsMark)};
    int marked = backup.hasMarks ? 1 : run;
    Clears clears;
    for (const QString& line : lines) {
        marked = RunMarkedBy(line).value_or(marked);
        if (marked != run) continue;
        const QStringList fields = line.split('\t');
        if (line.startsWith(entryMark)) backup.entries.push_back(EntryOf(fields));
        if (line.startsWith(clearMark)) {
            clears.channels << line.mid(clearMark.size()).trimmed();
            clears.nbEntries = std::ssize(backup.entries);
        }
        TakeModes(backup.modes, line);
        backup.hasNetTimes |= fields.value(Kind) == "*";
        if (const auto row = SequenceOf(fields, run)) {
            clears.Apply(backup);
            backup.rows.push_back(*row);
        }
    }
    return backup;
}
