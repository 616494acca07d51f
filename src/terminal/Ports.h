#pragma once
#include "terminal/PortHardware.h"

/// The primary port and the forwarding port. What arrives on one leaves on the other at once, unchanged, and is kept
/// for TakeArrived. Nothing is dropped: while a megabyte waits for either, the port that it came from is not read.
class Ports : public QObject {
    Q_OBJECT
public:
    struct Arrival {
        QByteArray bytes;
        bool isForwarded; // it came from the forwarding port
    };

    explicit Ports(const PortHardware& hardware = realHardware);

    bool Connect(const PortSettings& wanted); // true when the primary port is open; closes both if the line changes
    bool Retry();                             // after a failure or a loss; a port that is open stays so
    void Close();

    bool IsOpen() const { return primary.port.IsOpen(); }
    int Descriptor() const { return primary.port.Descriptor(); }
    QString StatusText() const;                             // "COM3+4 57600 bps, 8N1, no handshake"
    QString FailureReason() const { return opened.reason; } // the system's, when the primary port is there but closed

    bool Write(const QByteArray& bytes); // all of them, or none
    QList<Arrival> TakeArrived();        // in the order of arrival

Q_SIGNALS:
    void ForwardingFailed();
    void PrimaryLost();
    void ForwardingLost();

private:
    struct Side {
        CSerial port;
        QByteArray unsent; // for which the port's own queue has no room yet
    };
    Side& Other(const Side& side) { return &side == &primary ? forwarding : primary; }
    void Read(Side& from);
    void Take(Side& from);
    void Flush(Side& to);

    const PortHardware& hardware;
    PortSettings settings;
    Opening opened;
    Side primary, forwarding;
    QList<Arrival> arrived;
    qsizetype arrivedBytes = 0;
};
