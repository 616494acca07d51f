#pragma once
#include "pagelib/base/CodePage.h"
#include "pagelib/devices/LogFont.h"

namespace tyx {

/// The two resolutions at which a document measures its texts. It can change from one to the other, also by reading a
/// file. A text that no longer fits its rectangle is drawn at the one at which it does.
constexpr int fineLayoutDpi = 2540, coarseLayoutDpi = 600;
constexpr int OtherLayoutDpi(int dpi) { return dpi == coarseLayoutDpi ? fineLayoutDpi : coarseLayoutDpi; }

/// A font as documents name it, whatever the device.
struct TextFont {
    enum Attribute : std::uint8_t { Bold = 1, Underline = 2, Italic = 4, StrikeOut = 8 };

    std::string name;
    int size = 0; // points
    std::uint8_t attributes = 0;
    int rotation = 0; // clockwise
    std::uint8_t charset = defaultCharset;

    LogFont ToLogFont(double dpi) const;
    bool operator==(const TextFont&) const = default;
};

}
