#pragma once
#include "data/engines/SqlDriver.h"
#include "timing/run/WaitingWork.h"
#include <QTimer>

/// The lines of one run in the table Log_Global. They are written together a moment later, and when this object goes: a
/// commit for each would keep the next time waiting.
class GlobalLog {
public:
    GlobalLog(CSqlDriver& driver, int competition, int run);
    ~GlobalLog() { Write(); }
    void Add(const QString& text);

private:
    bool Write();

    CSqlDriver& driver;
    const QString beginning; // of a row
    QStringList waiting;
    QTimer delay;
    WaitingWork tries;
};
