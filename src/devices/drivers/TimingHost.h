#pragma once
#include "plugins/Driver.h"
#include <QString>

/// Whom a driver answers through the three functions that the program exports. Only a living one is ever called,
/// whatever a driver hands back.
class TimingHost {
public:
    TimingHost();
    virtual ~TimingHost();
    Q_DISABLE_COPY_MOVE(TimingHost)

    virtual void OnRecord(const TimingRecord& record) = 0;
    virtual void OnLogLine(const QString& line) = 0;
    virtual bool OnSendData(const QByteArray& text) = 0;
};
