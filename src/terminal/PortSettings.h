#pragma once
#include "core/Profile.h"

/// How the terminal talks: its ports, their line settings, and what happens to a typed line. The numbers are stored.
struct PortSettings {
    enum Parity { NoParity, Even, Odd, Mark };
    enum Flow { NoHandshake, RtsCts, DtrDsr, XonXoff };
    enum LineEnd { Nothing, Cr, Lf, CrLf };

    int port = 0; // 3 is COM3; 0: to be detected
    int baud = 57600;
    int dataBits = 8;
    int stopBits = 1;
    int parity = NoParity;
    int flow = NoHandshake;
    int forwardPort = 0; // 0: none
    int localEcho = 1;
    int append = Lf;

    bool operator==(const PortSettings&) const = default;
};

inline constexpr int baudRates[] = {1200, 2400, 4800, 9600, 14400, 19200, 28800, 38400, 57600, 115200, 230400};

PortSettings LoadPortSettings(const Profile& file); // a value out of range reads as its default

/// Takes those of the wanted values that are in range, and writes all.
void SavePortSettings(PortSettings& settings, Profile& file, const PortSettings& wanted);

QString PortName(int number);
int PortNumber(const QString& name); // 0 for a text that names no port
QList<int> EnumeratePorts();         // those that exist, in ascending order

/// What the user must be told when the two ports cannot be used; else an empty text.
QString PortsComplaint(const PortSettings& settings);
