#pragma once
#include "devices/drivers/DriverLibrary.h"

/// The driver of a timing device. A function that it lacks has a fixed answer, so one without a file can be asked too.
class CDllChrono {
public:
    static constexpr const char* folder = "Chrono";

    /// By its path or stored name; an empty one loads nothing. The user is told what is wrong with the file, unless the
    /// caller collects that.
    explicit CDllChrono(const QString& name, QStringList* faults = nullptr);

    QString GetMarque() const; // "Aucune"
    QString GetModele() const; // "Aucun"
    QString GetCode() const;
    QString GetCodex() const;
    double GetVersionDll() const; // -1
    LineChoices GetConfig() const { return LineChoicesOf(library); }

    bool GivesResults() const { return GetModeFct() & 1; } // to the slalom and long-distance windows
    bool IsTimeBase() const { return GetModeFct() & 2; }   // for on-line timing
    bool UsesSerialPort() const;
    bool IsBinary() const;

    bool HasSettings() const { return library.Has("SetConfig"); }
    void SetConfig(void* parent) const; // its own window, over that widget

    void InitDll() const; // once, before it gets frames
    void StartChrono(TimingHost* host) const;
    void EndChrono() const;
    int SetTrameDll(std::string& text, char* carry, TimingHost* host) const; // 0xFFFF
    int SetTrameDllBinary(const QByteArray& bytes, char* carry, int& carryLength, TimingHost* host) const;

    // What to write to the device; empty for nothing
    QByteArray GetTrameReponseOK() const;
    QByteArray GetTrameReponseKO() const;
    QByteArray GetSendData(const TimingRecord& record, std::string_view preset = {}) const;

    const DriverLibrary library; // for further functions

private:
    int GetModeFct() const;
};
