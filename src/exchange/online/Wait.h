#pragma once
#include <chrono>
#include <functional>
#include <QEventLoop>

using Patience = std::chrono::milliseconds; // how long a peer may stay silent
inline constexpr Patience usualPatience = std::chrono::seconds(30);

/// Waits for the network in an event loop of its own. Windows repaint and impulses are stored meanwhile, so the caller
/// keeps no transaction open, and counts on no window being still there afterwards.
///
///     Wait wait(usualPatience);
///     wait.WakeOn(&socket, &QTcpSocket::readyRead, &QTcpSocket::stateChanged);
///     if (!wait.Until([&] { return socket.canReadLine(); })) return false;
class Wait {
public:
    explicit Wait(Patience patience) : patience(patience) {}

    /// False when no sign of life came for too long, or when the program ends.
    bool Until(const std::function<bool()>& isOver);

    void Wake(); // a sign of life
    template <class Sender, class... Signals> void WakeOn(const Sender* sender, Signals... signs)
    {
        (QObject::connect(sender, signs, &loop, [this] { Wake(); }), ...);
    }

private:
    const Patience patience;
    QEventLoop loop;
    bool isWoken = false;
};
