#pragma once
#include "pagelib/base/Geometry.h"
#include <optional>
#include <string>
#include <string_view>

/// A packed device-independent bitmap: a header, a colour table, then the rows. A BMP file is the same behind 14 bytes.
namespace tyx {

constexpr int bitmapFileHeaderSize = 14;

/// The core header of 12 bytes, the information header of 40, or a longer one that begins like that.
struct DibHeader {
    enum Compression { Plain, Rle8, Rle4, BitFields };
    static constexpr int coreSize = 12, infoSize = 40;

    static std::optional<DibHeader> Read(std::string_view dib); // none when no bitmap can have it

    bool IsRle() const { return compression == Rle8 || compression == Rle4; }
    int GetRowSize() const { return (pixels.width * bitCount + 31) / 32 * 4; }
    int GetColorTableSize() const; // with the masks that follow an information header
    int GetBitsOffset() const { return size + GetColorTableSize(); }
    std::int64_t GetPackedSize() const;

    int size = 0;
    Size pixels;
    int bitCount = 0, compression = Plain, colorCount = 0;
    std::uint32_t imageSize = 0;
    int xDpi = 0, yDpi = 0;
};

constexpr int DpiOf(double dotsPerMetre) { return Truncated(dotsPerMetre * 0.0254 + 0.5); }

std::string_view PackedDibAt(const void* dib);  // as long as its header says; empty for null and for nonsense
std::string BitmapFileOf(std::string_view dib); // empty for nonsense

}
