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

bool DecodeRuns(const DibHeader& header, std::string_view runs, char* rows)
{
    enum { EndOfRow, EndOfBitmap, Jump };
    RfwStaticMemoryStream in(runs);
    const int perByte = 8 / header.bitCount;
    std::int64_t x = 0, y = 0;
    const auto put = [&](std::uint8_t byte, int place) {
        if (x < header.pixels.width && y < header.pixels.height) {
            const int nibble = place % 2 ? byte & 15 : byte >> 4;
            rows[y * header.GetRowSize() + x / perByte] |= char(perByte == 1 ? byte : x % 2 ? nibble : nibble << 4);
        }
        ++x;
    };
    for (;;) {
        const int repeats = in.ReadByte(), code = in.ReadByte();
        if (!in.IsGood()) return false;
        if (repeats) {
            for (int i = 0; i < repeats; ++i) put(code, i);
        } else if (code > Jump) {
            const std::string pixels = in.ReadText((code * header.bitCount + 15) / 16 * 2);
            for (int i = 0; i < code && in.IsGood(); ++i) put(pixels[i / perByte], i);
        } else if (code == EndOfBitmap) {
            return true;
        } else {
            x = code == EndOfRow ? 0 : x + in.ReadByte();
            y += code == EndOfRow ? 1 : in.ReadByte();
        }
    }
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

std::string ReadPackedDib(std::string_view bmpFile)
{
    constexpr int compressionAt = 16, masksSize = 12;
    RfwStaticMemoryStream in(bmpFile);
    in.SeekSet(bitmapFileHeaderSize - 4);
    const std::size_t rowsAt = std::uint32_t(in.ReadInt32());
    const auto header = DibHeader::Read(bmpFile.substr(in.Tell()));
    if (!header || rowsAt > bmpFile.size()) return {};

    std::string dib = in.ReadText(header->GetBitsOffset());
    if (!in.IsGood()) return {};
    if (const int kept = DibHeader::infoSize + (header->compression == DibHeader::BitFields ? masksSize : 0);
        header->size > DibHeader::infoSize) {
        dib.erase(std::min(kept, header->size), std::max(header->size - kept, 0));
        dib[0] = DibHeader::infoSize;
    }
    const std::string_view rows = bmpFile.substr(rowsAt ? rowsAt : in.Tell());
    const std::size_t rowsSize = std::size_t(header->GetRowSize()) * header->pixels.height, start = dib.size();
    if (!header->IsRle()) return rows.size() < rowsSize ? std::string() : std::move(dib.append(rows, 0, rowsSize));

    dib.replace(compressionAt, 8, 8, '\0'); // and the size of the runs
    dib.append(rowsSize, '\0');
    if (!DecodeRuns(*header, rows, dib.data() + start)) return {};
    return dib;
}

}
