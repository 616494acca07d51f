#pragma once
#include "devices/board/BoardTimer.h"
#include "devices/port/PortChrono.h"
#include "plugins/Driver.h"
#include <set>

/// The link that a board's driver writes to, and its pace. Running times come faster than a slow port takes them: while
/// it is busy, lines are held back, each once, and then sent in turn as they are by then. Without a port it discards.
///
///     BoardPort link([&](int line) { affiche(&link, line); });
///     link.Open(settings);
///     link.SendLine(2);
class BoardPort : public SerialLink {
public:
    explicit BoardPort(std::function<void(int line)> send, Clock clock = SteadyClock);

    bool Open(const PortSettings& wanted);
    bool Reopen() { return Open(*settings); }
    bool HasPort() const { return settings.has_value(); }
    bool IsDown() const { return HasPort() && !port.IsOpen(); } // it did not open, or it was lost
    const QString& GetErrorText() const { return port.GetErrorText(); }
    std::function<void(const QString& text)> onLost = [](const QString&) {};

    bool IsBusy() const { return !held.empty() || GetWait() > 0; }
    void SendLine(int line);
    bool Write(std::string_view bytes) override;

    BoardTimer timer; // until the port is free

private:
    qint64 GetWait() const; // in milliseconds
    void SendHeld();

    const std::function<void(int line)> send;
    CPortChrono port;
    std::optional<PortSettings> settings;
    double byteTime = 0, freeAt = 0; // in milliseconds
    std::set<int> held;
    int lastLine = 0;
};
