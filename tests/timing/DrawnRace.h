#pragma once
#include "core/Random.h"
#include <gtest/gtest.h>
#include <map>
#include <QDateTime>
#include <QDeadlineTimer>
#include <QFileInfo>

inline int Setting(const char* name, int missing)
{
    return qEnvironmentVariable(name, QString::number(missing)).toInt();
}

/// What happens in a race that a seed draws, in the order of its hours.
class DrawnRace {
public:
    QString Story() const { return story.join('\n'); }

protected:
    explicit DrawnRace(quint32 seed) : random(seed) {}
    int Any(int count) { return (random.Next() << 15 | random.Next()) % count; }
    bool OneIn(int count) { return Any(count) == 0; }
    void At(int time, const QString& name, std::function<void()> happens) { events.insert({time, {name, happens}}); }

    void PlayEvents(const std::function<void(const QDateTime& now, const std::function<void()>& happens)>& play)
    {
        for (; !events.empty(); events.erase(events.begin())) {
            const auto& [time, event] = *events.begin();
            const QDateTime now({2024, 5, 17}, QTime::fromMSecsSinceStartOfDay(time));
            story << now.toString("hh:mm:ss.zzz ") + event.first;
            play(now, event.second);
        }
    }

    Random random;
    QStringList story;

private:
    std::multimap<int, std::pair<QString, std::function<void()>>> events; // by their time
};

/// Plays the usual number of races, or RACES=5000 SEED=70000 of them from that seed on.
inline void PlaySeeds(int usual, const std::function<void(quint32 seed)>& play)
{
    const int first = Setting("SEED", 1), wanted = Setting("RACES", 0), count = wanted ? wanted : usual;
    if (QFileInfo("/dev/shm").isWritable()) qputenv("TMPDIR", "/dev/shm"); // each commit would wait for the disk
    const QDeadlineTimer patience(20000); // a build with sanitizers plays fewer, unless it is told how many
    for (int seed = first; seed < first + count && (wanted || !patience.hasExpired()); ++seed) play(quint32(seed));
}
