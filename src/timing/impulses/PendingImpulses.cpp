#include "timing/impulses/PendingImpulses.h"
#include <algorithm>
#include <QDir>

// ---- A line of the file

namespace {

enum Field { Run, Seq, Origin, Time, Source, Bib, Reserve, Twin, State };

const QString withoutBib = "?"; // yet

QString LineOf(const Impulse& impulse)
{
    const Sequence& row = impulse.row;
    return QStringList{QString::number(row.run),
        QString::number(row.seq),
        channelNames[row.channel].line,
        QString::number(row.time),
        row.provenance,
        row.bib,
        QString::number(row.reserve),
        row.twin ? channelNames[*row.twin].line : "",
        impulse.hasTakenBib ? "" : withoutBib}
        .join('\t');
}

std::optional<Impulse> ImpulseOf(const QString& line)
{
    const QStringList fields = line.split('\t');
    const auto channel = ChannelNamed(&ChannelNames::line, fields.value(Origin));
    if (fields.size() <= Twin || !channel) return {};
    Sequence row{*channel,
        fields[Time].toInt(),
        ProvenanceOf(fields[Source]),
        NormalBib(fields[Bib]),
        fields[Reserve].toInt(),
        fields[Seq].toInt(),
        fields[Run].toInt()};
    row.twin = ChannelNamed(&ChannelNames::line, fields[Twin]);
    const bool hasTakenBib = fields.value(State) != withoutBib;
    return Impulse{row, hasTakenBib, hasTakenBib ? Impulse::InFile : Impulse::InDatabase, true};
}

}

// ---- The queue

int PendingImpulses::Count(Channel channel) const
{
    return int(std::ranges::count_if(all, [&](const Impulse& impulse) { return impulse.row.channel == channel; }));
}

bool PendingImpulses::Holds(Channel channel, const QString& bib) const
{
    return std::ranges::any_of(
        all, [&](const Impulse& impulse) { return impulse.row.Timed() == channel && impulse.row.bib == bib; });
}

bool PendingImpulses::AreAtLeast(Impulse::Place place) const
{
    return std::ranges::all_of(all, [&](const Impulse& impulse) { return impulse.place >= place; });
}

bool PendingImpulses::AwaitOthers() const
{
    return std::ranges::any_of(all, [](const Impulse& impulse) { return !impulse.patience.hasExpired(); });
}

void PendingImpulses::KeepInFile()
{
    QStringList lines;
    for (const Impulse& impulse : all)
        if (!impulse.isInFile) lines << LineOf(impulse);
    if (lines.isEmpty()) return;
    const bool isOpen = file.IsOpen() || (QDir().mkpath(QFileInfo(path).path()) && file.Open(path));
    if (!isOpen || !file.Append(lines)) return;
    for (Impulse& impulse : all) {
        impulse.isInFile = true;
        impulse.place = std::max(impulse.place, Impulse::InFile);
    }
}

void PendingImpulses::MarkStored()
{
    for (Impulse& impulse : all) impulse.place = Impulse::InDatabase;
}

void PendingImpulses::Finish()
{
    all.clear();
    if (file.IsOpen()) file.Remove();
}

void PendingImpulses::TakeUpFile(const FileOwner& owner, const FileOwner::Tell& tell)
{
    path = owner.FindPath(path, tell);
    file.firstLine = owner.line;
    if (!QFile::exists(path)) return;
    for (const QString& line : file.Open(path).value_or(QStringList()))
        if (const auto impulse = ImpulseOf(line)) all.push_back(*impulse);
}
