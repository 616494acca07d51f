#include "timing/run/KeptModes.h"
#include "core/Text1252.h"
#include "timing/run/TimedRun.h"

static QString FindPath(const TimedRun& run, const FileOwner& owner)
{
    const QString path = run.settings.waitingFolder + QString("modes%1-%2.txt").arg(run.competition).arg(run.number);
    return owner.FindPath(path, [](const QString&, const QString&) {}); // nobody misses the lights of another race
}

static constexpr int neverSeen = -1;

static QString TextOf(const TimedRun& run)
{
    QStringList values{QString::number(run.modes.GetBits())};
    for (const ChannelState& channel : run.channels) {
        const bool wasSeen = run.settings.hasDevice || channel.light != run.settings.light;
        values << QString::number(wasSeen ? int(channel.light) : neverSeen) << QString::number(channel.bounceDelay);
    }
    values << (run.clock.IsKnown() ? QString::number(run.clock.GetOffset()) : QString()) << run.switchedOn.id
           << QString::number(run.switchedOn.hour) << QString::number(run.hourSet);
    return values.join(' ');
}

void KeepModes(TimedRun& run)
{
    const QString text = TextOf(run), kept = QString::number(run.number) + ' ' + text;
    if (std::exchange(run.keptModes, kept) == kept) return;
    const FileOwner owner(run.base);
    if (QFile file(FindPath(run, owner)); file.open(QIODevice::WriteOnly)) file.write(To1252(owner.line + '\n' + text));
}

bool OpenLights(TimedRun& run)
{
    if (std::ranges::any_of(run.channels, [](const ChannelState& each) { return each.light != Light::Closed; }))
        return false;
    for (ChannelState& channel : run.channels) channel.light = Light::WithBib;
    return true;
}

// What is kept of the device's hour was reckoned from the computer's.
static void TakeUpClock(TimedRun& run, const QStringList& kept)
{
    enum { Offset, Computer, SwitchedOnAt, HourSet };
    run.isHourDoubtful = kept[Computer] != run.switchedOn.id;
    run.hourSet = kept[HourSet].toLongLong();
    if (!run.isHourDoubtful) run.hourSet += run.switchedOn.hour - kept[SwitchedOnAt].toLongLong();
    run.clock = RunningClock(run.computer, run.settings.impulseMode);
    if (!kept[Offset].isEmpty()) run.clock.Assume(kept[Offset].toInt());
}

void ForgetClock(TimedRun& run)
{
    run.blindKeys.clear();
    if (run.clock.IsKnown()) return run.clock.AwaitHour(true);
    run.isHourDoubtful = false;
    run.hourSet = 0;
    run.clock = RunningClock(run.computer, run.settings.impulseMode);
}

void TakeUpModes(TimedRun& run)
{
    QFile file(FindPath(run, FileOwner(run.base)));
    const QString text = file.open(QIODevice::ReadOnly) ? From1252(file.readAll()) : QString();
    const QStringList values = text.section('\n', -1).split(' '); // behind the line of its owner
    OpenLights(run);
    run.modes.Take(run.out.backup.GetModes(run.number));
    run.isHourDoubtful = true;
    if (values.size() != 5 + 2 * qsizetype(run.channels.size())) return;
    run.modes.SetBits(values[0].toUInt());
    qsizetype i = 1;
    for (ChannelState& channel : run.channels) {
        if (const int light = values[i].toInt(); light != neverSeen)
            channel.light = Light(std::clamp(light, 0, int(Light::WithBib)));
        channel.bounceDelay = std::clamp(values[i + 1].toInt(), 0, 100);
        i += 2;
    }
    TakeUpClock(run, values.mid(i));
}
