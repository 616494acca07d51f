#pragma once
#include <QHash>
#include <QString>

/// How long the frames of other stations were on their way. A cable that is out for some seconds loses nothing: all that was
/// said meanwhile comes together, and would seem to be said now. So a station tells the time of its own clock as it sends,
/// and the least difference from the one here is that of the two clocks.
class FrameDelays {
public:
    static qint32 GetClock(); // that of this station, in milliseconds since some moment

    void Take(const QString& station, qint32 sent, qint32 now = GetClock());
    int Get(const QString& station, qint32 now = GetClock()) const; // 0: no longer than usual, or not known

private:
    struct Station {
        qint32 sent = 0, difference = 0, compared = 0;
    };
    QHash<QString, Station> stations;
};
