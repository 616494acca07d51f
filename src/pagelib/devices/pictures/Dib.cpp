#include "pagelib/devices/pictures/Dib.h"
#include "pagelib/base/RfwMemoryStream.h"
#include "pagelib/devices/pictures/PictureType.h"
#include <cstring>

namespace tyx {

namespace {

bool IsPossible(const DibHeader& header)
{
    constexpr int longestHeader = 124, longestSide = 65535;
    const int bits = header.bitCount;
    const bool isKnown = header.compression == DibHeader::Rle8   ? bits == 8
                         : header.compression == DibHeader::Rle4 ? bits == 4
                         : header.compression == DibHeader::BitFields
                             ? bits == 16 || bits == 32
                             : header.compression == DibHeader::Plain &&
                                   (bits == 1 || bits == 4 || (bits % 8 == 0 && bits >= 8 && bits <= 32));
    return isKnown && FitsMemory(header.pixels) && std::max(header.pixels.width, header.pixels.height) <= longestSide &&
           (header.size == DibHeader::coreSize || (header.size >= DibHeader::infoSize && header.size <= longestHeader));
}

}

std::optional<DibHeader> DibHeader::Read(std::string_view dib)
{
    RfwStaticMemoryStream in(dib);
    DibHeader header;
    header.size = in.ReadInt32();
    const bool isCore = header.size == coreSize;
    const auto side = [&] { return isCore ? std::uint16_t(in.ReadInt16()) : in.ReadInt32(); };
    header.pixels = {side(), Saturated(std::abs(std::int64_t(side())))}; // negative: the top row comes first
    in.ReadInt16();
    header.bitCount = in.ReadInt16();
    if (!isCore) {
        header.compression = in.ReadInt32();
        header.imageSize = in.ReadInt32();
        header.xDpi = DpiOf(in.ReadInt32());
        header.yDpi = DpiOf(in.ReadInt32());
        header.colorCount = in.ReadInt32() & 0xFFFF;
        in.ReadInt32();
    }
    if (!in.IsGood() || !IsPossible(header)) return std::nullopt;
    if (header.colorCount == 0 && header.bitCount <= 8) header.colorCount = 1 << header.bitCount;
    return header;
}

int DibHeader::GetColorTableSize() const
{
    return size == coreSize ? colorCount * 3 : colorCount * 4 + (compression == BitFields && size == infoSize ? 12 : 0);
}

std::int64_t DibHeader::GetPackedSize() const
{
    return GetBitsOffset() + (IsRle() ? imageSize : std::int64_t(GetRowSize()) * pixels.height);
}

std::string_view PackedDibAt(const void* dib)
{
    if (!dib) return {};
    std::uint32_t headerSize;
    std::memcpy(&headerSize, dib, sizeof headerSize);
    const auto bytes = static_cast<const char*>(dib);
    const auto header = DibHeader::Read({bytes, std::min<std::size_t>(headerSize, DibHeader::infoSize)});
    return header ? std::string_view(bytes, header->GetPackedSize()) : std::string_view();
}

std::string BitmapFileOf(std::string_view dib)
{
    const auto header = DibHeader::Read(dib);
    if (!header) return {};
    RfwMemoryStream start;
    start.WriteText("BM");
    start.WriteInt32(Saturated(bitmapFileHeaderSize + dib.size()));
    start.WriteInt32(0);
    start.WriteInt32(bitmapFileHeaderSize + header->GetBitsOffset());
    return std::string(start.GetBuffer()).append(dib);
}

}
