#include "timing/run/KeptModes.h"
#include "timing/run/TimedRun.h"

static QString PathOf(const TimedRun& run)
{
    return run.settings.waitingFolder + QString("modes%1-%2.txt").arg(run.competition).arg(run.number);
}

static constexpr int neverSeen = -1;

static QString TextOf(const TimedRun& run)
{
    QStringList values{QString::number(run.modes.GetBits())};
    for (const ChannelState& channel : run.channels) {
        const bool wasSeen = run.settings.hasDevice || channel.light != run.settings.light;
        values << QString::number(wasSeen ? int(channel.light) : neverSeen) << QString::number(channel.bounceDelay);
    }
    values << (run.clock.IsKnown() ? QString::number(run.clock.GetOffset()) : QString());
    return values.join(' ');
}

void KeepModes(TimedRun& run)
{
    const QString path = PathOf(run), text = TextOf(run);
    if (std::exchange(run.keptModes, path + text) == path + text) return;
    if (QFile file(path); file.open(QIODevice::WriteOnly)) file.write(text.toLatin1());
}

bool OpenLights(TimedRun& run)
{
    if (std::ranges::any_of(run.channels, [](const ChannelState& each) { return each.light != Light::Closed; }))
        return false;
    for (ChannelState& channel : run.channels) channel.light = Light::WithBib;
    return true;
}

void TakeUpModes(TimedRun& run)
{
    QFile file(PathOf(run));
    const QStringList values = file.open(QIODevice::ReadOnly) ? QString(file.readAll()).split(' ') : QStringList();
    OpenLights(run);
    run.modes.Take(run.out.backup.GetModes(run.number));
    if (values.size() != 2 + 2 * qsizetype(run.channels.size())) return;
    run.modes.SetBits(values[0].toUInt());
    for (qsizetype i = 1; ChannelState & channel : run.channels) {
        if (const int light = values[i].toInt(); light != neverSeen)
            channel.light = Light(std::clamp(light, 0, int(Light::WithBib)));
        channel.bounceDelay = std::clamp(values[i + 1].toInt(), 0, 100);
        i += 2;
    }
    if (!values.last().isEmpty()) run.clock.Assume(values.last().toInt());
}
