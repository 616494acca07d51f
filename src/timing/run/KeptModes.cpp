#include "timing/run/KeptModes.h"
#include "timing/run/TimedRun.h"

static QString PathOf(const TimedRun& run)
{
    return run.settings.waitingFolder + QString("modes%1.txt").arg(run.competition);
}

static QString TextOf(const TimedRun& run)
{
    QStringList values{QString::number(run.number), QString::number(run.modes.GetBits())};
    for (const ChannelState& channel : run.channels)
        values << QString::number(int(channel.light)) << QString::number(channel.bounceDelay);
    return values.join(' ');
}

void KeepModes(TimedRun& run)
{
    const QString text = TextOf(run);
    if (std::exchange(run.keptModes, text) == text) return;
    if (QFile file(PathOf(run)); file.open(QIODevice::WriteOnly)) file.write(text.toLatin1());
}

void TakeUpModes(TimedRun& run)
{
    QFile file(PathOf(run));
    const QStringList values = file.open(QIODevice::ReadOnly) ? QString(file.readAll()).split(' ') : QStringList();
    if (values.size() != 2 + 2 * qsizetype(run.channels.size()) || values[0].toInt() != run.number) return;
    run.modes.SetBits(values[1].toUInt());
    for (qsizetype i = 0; ChannelState & channel : run.channels) {
        channel.light = Light(std::clamp(values[2 + i].toInt(), 0, int(Light::WithBib)));
        channel.bounceDelay = std::clamp(values[3 + i].toInt(), 0, 100);
        i += 2;
    }
}
