#include "devices/board/BoardPort.h"
#include "core/Number.h"

BoardPort::BoardPort(std::function<void(int)> send, Clock clock) : timer(std::move(clock)), send(std::move(send))
{
    QObject::connect(&port, &CSerial::DataArrived, &port, [this] { port.Read(); }); // some boards answer
    QObject::connect(&port, &CSerial::Lost, &port, [this] {
        onLost("Tableau : liaison perdue sur " + settings->port + ". Rebranchez-le, puis choisissez « En Course ».");
    });
}

bool BoardPort::Open(const PortSettings& wanted)
{
    settings = wanted;
    if (!port.Open(wanted)) return false;
    const int parityBits = wanted.parity.startsWith('N') ? 0 : 1;
    const int bits = 1 + LeadingInt(wanted.dataBits) + parityBits + LeadingInt(wanted.stopBits);
    byteTime = 1000.0 * bits / LeadingInt(wanted.rate);
    return true;
}

bool BoardPort::Write(std::string_view bytes)
{
    if (!port.IsOpen()) return true;
    freeAt = std::max(freeAt, double(timer.Now())) + double(bytes.size()) * byteTime;
    return port.Write({bytes.data(), std::ssize(bytes)}) == CSerial::Ok;
}

qint64 BoardPort::GetWait() const
{
    constexpr qint64 stalled = 50; // held by its handshake, or read by nobody
    if (!port.IsOpen()) return 0;
    return std::max(qint64(std::ceil(freeAt)) - timer.Now(), port.GetNbUnsent() > 0 ? stalled : 0);
}

void BoardPort::SendLine(int line)
{
    held.insert(line);
    SendHeld();
}

// In turn: the line of the running time must not keep the others waiting.
void BoardPort::SendHeld()
{
    while (!held.empty()) {
        if (const qint64 wait = GetWait(); wait > 0) return timer.Start(wait, [this] { SendHeld(); });
        const auto next = held.upper_bound(lastLine);
        lastLine = held.extract(next == held.end() ? held.begin() : next).value();
        send(lastLine);
    }
}
