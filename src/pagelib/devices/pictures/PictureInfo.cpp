#include "pagelib/devices/pictures/PictureInfo.h"
#include "metafile/Metafile.h"
#include "pagelib/base/RfwMemoryStream.h"
#include "pagelib/devices/pictures/Bitmap.h"
#include "pagelib/devices/pictures/Dib.h"
#include "pagelib/devices/pictures/PictureReader.h"
#include <charconv>

namespace tyx {

namespace {

using Found = std::optional<PictureInfo>;
constexpr std::nullopt_t none = std::nullopt;

/// Numbers without a sign, in either byte order.
struct Fields : RfwStaticMemoryStream {
    enum Order { LittleEndian, BigEndian };
    Fields(std::string_view bytes, Order order) : RfwStaticMemoryStream(bytes), order(order) {}

    std::uint32_t Number(int size)
    {
        std::uint32_t value = 0;
        for (int i = 0; i < size; ++i)
            value |= std::uint32_t(ReadByte()) << 8 * (order == BigEndian ? size - 1 - i : i);
        return value;
    }
    int Word() { return int(Number(2)); }
    int Side() { return Saturated(Number(4)); }
    bool Takes(std::string_view signature) // and stays before anything else
    {
        const bool isThere = bytes.substr(position).starts_with(signature);
        if (isThere) position += signature.size();
        return isThere;
    }
    std::string_view Part(std::int64_t size)
    {
        const std::string_view part = bytes.substr(position, size);
        SeekCur(size);
        return part;
    }
    Found IfWhole(const PictureInfo& info) const { return IsGood() ? Found(info) : none; }

    Order order;
};

int PerInch(int perCentimetre) { return Saturated(perCentimetre * std::int64_t(254) / 100); }

/// The resources of Photoshop, in its own files and in a JPEG. False at one that is none.
bool ReadResources(std::string_view bytes, PictureInfo& info)
{
    constexpr int resolution = 1005;
    for (Fields in(bytes, Fields::BigEndian); in.IsGood() && in.BytesLeft() > 0;) {
        if (!in.Takes("8BIM")) return false;
        const int id = in.Word();
        in.SeekCur(in.ReadByte() | 1);
        const std::int64_t size = in.Number(4);
        Fields data(in.Part(size + size % 2), Fields::BigEndian);
        if (id != resolution) continue;
        info.xDpi = data.Word();
        data.SeekCur(6);
        info.yDpi = data.Word();
        break;
    }
    return true;
}

int NextMarker(Fields& in)
{
    for (int before = 0; in.IsGood();) {
        const int byte = in.ReadByte();
        if (before == 0xFF && byte != 0xFF && byte != 0) return byte;
        before = byte;
    }
    return 0;
}

void ReadJfif(Fields& segment, PictureInfo& info)
{
    segment.SeekCur(3);
    const bool perCentimetre = segment.ReadByte() == 2;
    for (int* dpi : {&info.xDpi, &info.yDpi}) *dpi = perCentimetre ? PerInch(segment.Word()) : segment.Word();
}

Found ReadJpeg(std::string_view bytes)
{
    enum { StartOfImage = 0xD8, EndOfImage, Jfif = 0xE0, Photoshop = 0xED, Adobe };
    constexpr std::string_view frames = "\xC0\xC1\xC2\xCA", otherFrames = "\xC3\xC5\xC6\xC7\xC9\xCB\xCD\xCE\xCF";
    Fields in(bytes, Fields::BigEndian);
    if (NextMarker(in) != StartOfImage) return none;
    PictureInfo info{.size = {}, .jpegStart = in.Tell() - 2};
    bool isAdobe = false;
    while (const int marker = NextMarker(in)) {
        if (marker == 1 || (marker >= 0xD0 && marker <= 0xD7)) continue;
        if (marker == EndOfImage || otherFrames.find(char(marker)) != otherFrames.npos) break;
        Fields segment(in.Part(std::max(in.Word() - 2, 0)), Fields::BigEndian);
        if (marker == Jfif && segment.Takes("JFIF")) ReadJfif(segment, info);
        if (marker == Adobe && segment.Takes("Adobe")) isAdobe = true;
        if (marker == Photoshop && segment.Takes("Photoshop")) {
            while (segment.ReadByte()) {}
            ReadResources(segment.Part(segment.BytesLeft()), info);
        }
        if (frames.find(char(marker)) == frames.npos) continue;
        info.bitsPerComponent = segment.ReadByte();
        info.size.height = segment.Word();
        info.size.width = segment.Word();
        info.components = segment.ReadByte();
        info.inverted = isAdobe && info.components == 4;
        return info.components == 1 || info.components == 3 || info.components == 4 ? segment.IfWhole(info) : none;
    }
    return none;
}

void ReadPngResolution(std::string_view bytes, PictureInfo& info)
{
    constexpr int signatureSize = 8, perMetre = 1;
    Fields in(bytes, Fields::BigEndian);
    for (in.SeekSet(signatureSize); in.IsGood(); in.SeekCur(4)) {
        const std::int64_t length = in.Number(4);
        const std::string_view name = in.Part(4);
        Fields chunk(in.Part(length), Fields::BigEndian);
        const Size pair{chunk.Side(), chunk.Side()};
        if (name == "pHYs" && chunk.ReadByte() == perMetre)
            info.xDpi = DpiOf(pair.width), info.yDpi = DpiOf(pair.height);
        if (name == "pHYs" || name == "IEND") break;
    }
}

bool ReadPsdResolution(std::string_view bytes, PictureInfo& info)
{
    constexpr int headerSize = 26;
    Fields in(bytes, Fields::BigEndian);
    in.SeekSet(headerSize);
    in.SeekCur(in.Number(4));
    return ReadResources(in.Part(in.Number(4)), info);
}

void ReadPcxResolution(std::string_view bytes, PictureInfo& info)
{
    Fields in(bytes, Fields::LittleEndian);
    in.SeekSet(12);
    info.xDpi = in.Word(), info.yDpi = in.Word();
}

Found MeasureKnown(PictureType type, std::string_view bytes, int page)
{
    using enum PictureType;
    Found info = PictureReader::Measure(type, bytes, page);
    if (!info) return none;
    switch (type) {
    case Png: ReadPngResolution(bytes, *info); break;
    case Pcx: ReadPcxResolution(bytes, *info); break;
    case Bmp:
        if (const auto header = DibHeader::Read(bytes.substr(bitmapFileHeaderSize)))
            info->xDpi = header->xDpi, info->yDpi = header->yDpi;
        break;
    case FaxG3: info->xDpi = 204, info->yDpi = 196; break;
    case Gif:
    case Tiff:
    case SunRaster:
    case Cut: break;
    default: info->xDpi = info->yDpi = 96;
    }
    if (type == Psd && !ReadPsdResolution(bytes, *info)) return none;
    return info;
}

constexpr std::size_t photoCdSize = 0x30000 + 768 * 512 * 3 / 2; // up to the end of the picture that is read

Found ReadSgi(std::string_view bytes)
{
    Fields in(bytes, Fields::BigEndian);
    if (in.Word() != 474) return none;
    in.ReadByte();
    if (in.ReadByte() != 1) return none;
    const int dimension = in.Word();
    const Size size{in.Word(), in.Word()};
    const int depth = in.Word(), channels = dimension > 2 ? depth : 1;
    in.SeekCur(8 + 84);
    return in.Number(4) == 0 && (channels == 1 || channels == 3 || channels == 4) ? in.IfWhole({size}) : none;
}

Found ReadMetafile(PictureType type, std::string_view bytes)
{
    const auto file = CMetafile::Read(QByteArray::fromRawData(bytes.data(), std::ssize(bytes)));
    if (!file || (file->GetKind() == CMetafile::Wmf) != (type == PictureType::Wmf)) return none;
    const auto [least, most] = std::minmax({file->GetXDPI(), file->GetYDPI()});
    if (least <= 0 || most > UINT16_MAX) return none;
    return PictureInfo{{file->GetSize().width(), file->GetSize().height()}, file->GetXDPI(), file->GetYDPI()};
}

// ---- What FreeImage would trust of the types that it measures: their size, and what leads it outside its bitmap

Size ReadXbmSize(std::string_view bytes)
{
    const auto largest = [&](std::string_view name) {
        int most = 0;
        for (std::size_t at = 0; (at = bytes.find(name, at)) != bytes.npos;) {
            at = std::min(bytes.find_first_not_of(" \t+", at + name.size()), bytes.size());
            unsigned value = INT32_MAX;
            std::from_chars(bytes.data() + at, bytes.data() + bytes.size(), value);
            most = std::max(most, Saturated(value));
        }
        return most;
    };
    return {largest("width "), largest("height ")};
}

bool MayBeDecoded(PictureType type, std::string_view bytes)
{
    const auto twoSides = [](Fields& in) { return Size{in.Side(), in.Side()}; };
    switch (type) {
    case PictureType::Xbm: return FitsMemory(ReadXbmSize(bytes));
    case PictureType::Dds: {
        Fields in(bytes, Fields::LittleEndian);
        in.SeekSet(12);
        const Size size = twoSides(in); // a pixel takes at least 4 bits
        in.SeekSet(80);
        const bool isPacked = !(in.Number(4) & 0x40);
        in.SeekCur(4);
        const int bits = in.Side();
        return FitsMemory(size) && size.width * size.height / 2 <= std::ssize(bytes) &&
               (isPacked || bits == 16 || bits == 24 || bits == 32);
    }
    default: return true;
    }
}

Found ReadByDecoding(PictureType type, std::string_view bytes)
{
    const Bitmap bitmap = MayBeDecoded(type, bytes) ? Bitmap::Load(type, bytes) : Bitmap();
    if (!bitmap) return none;
    const auto dpi = [](int given) { return given == 72 ? 96 : given; }; // FreeImage says 72 when it does not know
    return PictureInfo{bitmap.GetSize(), dpi(bitmap.GetXDpi()), dpi(bitmap.GetYDpi())};
}

Found ReadHeader(PictureType type, std::string_view bytes, int page)
{
    using enum PictureType;
    switch (type) {
    case Jpeg: return ReadJpeg(bytes);
    case Sgi: return ReadSgi(bytes);
    case PhotoCd: return bytes.size() < photoCdSize ? none : Found({{768, 512}});
    case Wmf:
    case Emf: return ReadMetafile(type, bytes);
    default: return PictureReader::Knows(type) ? MeasureKnown(type, bytes, page) : ReadByDecoding(type, bytes);
    }
}

}

std::optional<PictureInfo> ReadPictureInfo(PictureType type, std::string_view bytes, int page)
{
    const Found info = bytes.empty() ? none : ReadHeader(type, bytes, std::max(page, 1));
    if (!info) return none;
    const auto [shorter, longer] = std::minmax(info->size.width, info->size.height);
    return shorter > 0 && longer <= UINT16_MAX && (IsMetafile(type) || FitsMemory(info->size)) ? info : none;
}

}
