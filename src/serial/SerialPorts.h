#pragma once
#include <QList>
#include <QString>

/// Settings and scripts know a port as "COM" and a number. A file or link of that name in the folder $ONDALIS_PORTS
/// (unset: /dev) prevails; else COM1 to COM10 are ttyS0 to ttyS9, COM11 to COM20 ttyUSB0 to ttyUSB9, and COM21 to COM30
/// ttyACM0 to ttyACM9.

/// The device of "COM12", "com12" or "\\.\COM12". A path that begins with "/" is its own; any other name has none.
QString SerialDevicePath(const QString& name);

struct SSerInfo {
    int number = 0; // 0: it has none
    QString name;   // "COM11"; the path for one without a number
    QString path;
    QString description; // what its adapter calls itself, if anything
};

/// The ports that exist, by their numbers; those without one come last.
QList<SSerInfo> ListSerialPorts();
