#pragma once
#include "plugins/Driver.h"
#include "serial/Serial.h"

/// A port and its line, as the user chose them and the settings keep them.
struct PortSettings {
    QString port;
    QString rate = "9600", dataBits = "8";
    QString parity = "N"; // by its first letter: None, Even, Odd
    QString stopBits = "1";
    QString flow = "NONE"; // by its first letter: NONE, RTS/CTS, XON/XOFF

    QString Text() const; // "COM1 (9600,8N1,NONE)"
};

/// The port that a key of the settings names by its number or by the path of its device; empty below 1.
QString PortOfSetting(const QString& text);

/// The port of any device: a chronometer, a board, penalty terminals, a handheld's cradle.
class CPortChrono : public CSerial {
public:
    bool Open(const PortSettings& settings); // it stays closed when the line cannot be set
    const QString& GetSettingsText() const { return settingsText; }
    const QString& GetErrorText() const { return errorText; } // why it did not open, for the user

private:
    Result SetLine(const PortSettings& settings);
    QString Reason(Result result) const;
    QString settingsText, errorText;
};
