#pragma once
#include <cstdint>
#include <string>

namespace tyx {

/// The description of a font that is asked of a device.
struct LogFont {
    static constexpr int boldWeight = 700;

    std::string faceName;
    int height = 0;     // in device units; negative: of the em, positive: of the cell
    int escapement = 0; // tenths of a degree, counter-clockwise
    int weight = 0;
    bool italic = false, underline = false, strikeOut = false;
    uint8_t charset = 1; // the default set

    bool IsBold() const { return weight >= boldWeight; }
    bool operator==(const LogFont&) const = default;
};

}
