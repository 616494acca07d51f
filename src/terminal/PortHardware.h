#pragma once
#include "serial/Serial.h"
#include "terminal/PortSettings.h"

/// What only a real port does: it refuses rates and has modem lines. Tests put another in its place.
class PortHardware {
public:
    virtual ~PortHardware() = default;
    virtual bool SetRate(CSerial& port, int rate) const;
    virtual bool AnswersDtr(CSerial& port) const; // with DSR; takes a tenth of a second
};
inline const PortHardware realHardware;

/// A port, or why it is closed.
struct Opening {
    int baud = 0;   // the rate that the port took, which is the next usual one when it refuses the wanted; 0: closed
    QString reason; // empty for a port that does not exist
};
Opening OpenSerialPort(CSerial& port, int number, const PortSettings& settings, const PortHardware& hardware);

int DetectSerialPort(const PortHardware& hardware); // the first on which a device answers, or 0
