#pragma once
#include "data/Base.h"

/// The port on which the timing device speaks, as the profile section PORT1 keeps it.
struct TimingPort {
    int useChrono = 1; // 0: no device
    QString dll;       // the name of its driver
    QString port = "COM1", vitesse = "1200", bits = "8", stop = "2", parite = "N", flux = "NONE";
};

/// What the windows of one competition share: a database object of their own and the port of the timing device.
class COrpaDoc {
public:
    explicit COrpaDoc(const CBase& program) : base(program) { LoadPortSettings(); }
    void LoadPortSettings();
    bool SavePortSettings() const;

    CBase base;
    TimingPort timing;
};
