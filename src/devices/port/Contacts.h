#pragma once
#include <array>
#include <string>

/// Contacts wired to the modem lines of a port, and which impulses their changes are.

struct ModemLine {
    bool isOn = false;
    unsigned changes = 0; // as the system counts them; always 0 where it cannot
    bool operator==(const ModemLine&) const = default;
};
enum ModemLineName { Cts, Dsr, Dcd, Ring };
using ModemLines = std::array<ModemLine, 4>;

struct ContactWiring {
    bool firesOnReturn = false; // to its state at rest, and not when it leaves it
    bool isSecondBox = false;   // start and finish are on DCD and RING, and not on CTS and DSR
};

/// The channel letters of the lines that fired between two readings, CTS first.
std::string FiredChannels(
    ContactWiring wiring, const ModemLines& atRest, const ModemLines& before, const ModemLines& now);
