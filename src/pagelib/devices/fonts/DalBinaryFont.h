#pragma once
#include "pagelib/devices/fonts/FontDescription.h"
#include <map>
#include <mutex>

namespace tyx {

/// The room left of a character's ink, the ink, and the room right of it.
struct AbcWidths {
    int a = 0, b = 0, c = 0;
};

/// A loaded font program, without a size. It never changes, so documents and threads share it.
class DalBinaryFont {
public:
    enum class Kind { MetricsFile = 1, TrueType = 2 };

    /// In design units, for each byte of a character set.
    struct Widths {
        std::array<int, 256> advance{};
        std::array<AbcWidths, 256> abc{};
    };

    virtual ~DalBinaryFont() = default;

    virtual Kind GetKind() const = 0;
    virtual size_t GetMemorySize() const = 0;
    virtual bool CanEmbed() const { return false; }
    virtual bool CanSubset() const { return false; }
    const FontDescription& GetDescription() const { return description; }
    const Widths& GetWidths(uint8_t charset) const; // lives as long as the font

protected:
    virtual Widths MeasureCharacters(uint8_t charset) const = 0;

    FontDescription description;

private:
    mutable std::mutex mutex;
    mutable std::map<uint8_t, Widths> widthsByCharset;
};

}
