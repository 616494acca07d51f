#pragma once
#include "devices/port/Contacts.h"
#include <memory>
#include <optional>

/// The modem lines of a port, for the one thread that watches them.
class LineSource {
public:
    virtual ~LineSource() = default;
    virtual std::optional<ModemLines> Read() = 0; // nothing: the port has none, or is gone

    /// Until the lines may differ from those that were read last. False when interrupted, or when the port is gone.
    virtual bool Wait(const ModemLines& known) = 0;

    virtual void Interrupt() = 0; // from another thread: ends this wait and all later ones
};

/// The modem lines of an open port.
std::unique_ptr<LineSource> ModemLinesOf(int descriptor);
