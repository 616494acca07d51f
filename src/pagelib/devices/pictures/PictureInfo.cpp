#include "pagelib/devices/pictures/PictureInfo.h"
#include "metafile/Metafile.h"
#include "pagelib/base/RfwMemoryStream.h"
#include "pagelib/devices/pictures/Bitmap.h"
#include "pagelib/devices/pictures/Dib.h"
#include <charconv>
#include <unordered_set>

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

Found ReadBmp(std::string_view bytes)
{
    if (!bytes.starts_with("BM") || bytes.size() < bitmapFileHeaderSize) return none;
    const auto header = DibHeader::Read(bytes.substr(bitmapFileHeaderSize));
    return header ? Found({header->pixels, header->xDpi, header->yDpi}) : none;
}

Found ReadGif(std::string_view bytes, int page)
{
    Fields in(bytes, Fields::LittleEndian);
    const auto skipColors = [&](int flags) { in.SeekCur(flags & 0x80 ? 3 * (2 << (flags & 7)) : 0); };
    if (!in.Takes("GIF89a") && !in.Takes("GIF87a")) return none;
    in.SeekCur(4);
    const int screenFlags = in.ReadByte();
    in.SeekCur(2);
    skipColors(screenFlags);
    while (in.IsGood()) {
        if (in.Takes(",")) {
            in.SeekCur(4);
            const Size size{in.Word(), in.Word()};
            if (--page == 0) return in.IfWhole({size});
            skipColors(in.ReadByte());
        } else if (!in.Takes("!")) break;
        in.ReadByte(); // the size of the codes, or the label of the extension
        for (int length; in.IsGood() && (length = in.ReadByte());) in.SeekCur(length);
    }
    return none;
}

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

Found ReadPng(std::string_view bytes)
{
    Fields in(bytes, Fields::BigEndian);
    if (!in.Takes("\x89PNG\r\n\x1A\n")) return none;
    PictureInfo info;
    for (bool isFirst = true; in.IsGood(); isFirst = false) {
        const std::int64_t length = in.Number(4);
        const std::string_view name = in.Part(4);
        Fields chunk(in.Part(length), Fields::BigEndian);
        const Size pair{chunk.Side(), chunk.Side()};
        if (isFirst && name != "IHDR") return none;
        if (isFirst) info.size = pair;
        if (name == "pHYs" && chunk.ReadByte() == 1) info = {info.size, DpiOf(pair.width), DpiOf(pair.height)};
        if (name == "pHYs" || name == "IEND") break;
        in.SeekCur(4);
    }
    return in.IfWhole(info);
}

Found ReadTiffDirectory(Fields& in)
{
    enum { Width = 256, Height, XResolution = 282, YResolution, Unit = 296 };
    constexpr int shortType = 3, centimetre = 3;
    const auto rational = [&](std::uint32_t offset) {
        const std::int64_t back = in.Tell();
        in.SeekSet(offset);
        const std::uint32_t numerator = in.Number(4), denominator = in.Number(4);
        in.SeekSet(back);
        return Saturated(numerator / std::max(denominator, 1u));
    };
    PictureInfo info;
    bool perCentimetre = false;
    for (int entries = in.Word(); entries > 0 && in.IsGood(); --entries) {
        const int tag = in.Word(), type = in.Word();
        in.SeekCur(4);
        const std::uint32_t value = Fields(in.Part(4), in.order).Number(type == shortType ? 2 : 4);
        if (tag == Width) info.size.width = Saturated(value);
        if (tag == Height) info.size.height = Saturated(value);
        if (tag == XResolution) info.xDpi = rational(value);
        if (tag == YResolution) info.yDpi = rational(value);
        if (tag == Unit) perCentimetre = value == centimetre;
    }
    return in.IfWhole(perCentimetre ? PictureInfo{info.size, PerInch(info.xDpi), PerInch(info.yDpi)} : info);
}

Found ReadTiff(std::string_view bytes, int page)
{
    Fields in(bytes, bytes.starts_with("MM") ? Fields::BigEndian : Fields::LittleEndian);
    if (!(in.Takes("II") || in.Takes("MM")) || in.Word() != 42) return none;
    for (std::unordered_set<std::uint32_t> seen{0}; in.IsGood(); in.SeekCur(12 * in.Word())) {
        const std::uint32_t directory = in.Number(4);
        if (!seen.insert(directory).second) break;
        in.SeekSet(directory);
        if (--page == 0) return ReadTiffDirectory(in);
    }
    return none;
}

/// FreeImage writes outside its bitmap when the runs of a row are longer than that row.
bool RunsFitTheirRows(Fields& in, int width, std::int64_t rows)
{
    Fields lengths(in.Part(2 * rows), Fields::BigEndian);
    while (lengths.BytesLeft() > 0 && in.IsGood()) {
        Fields row(in.Part(lengths.Word()), Fields::BigEndian);
        for (int left = width; row.BytesLeft() > 0;) {
            const int code = std::int8_t(row.ReadByte());
            if (code == INT8_MIN) continue;
            row.SeekCur(code < 0 ? 1 : code + 1);
            if ((left -= std::abs(code) + 1) < 0 || !row.IsGood()) return false;
        }
    }
    return true;
}

Found ReadPsd(std::string_view bytes)
{
    constexpr int rgb = 3;
    Fields in(bytes, Fields::BigEndian);
    if (!in.Takes("8BPS") || in.Word() != 1) return none;
    in.SeekCur(6);
    const int channels = in.Word(), height = in.Side();
    PictureInfo info{{in.Side(), height}, 96, 96};
    if (channels > 16 || in.Word() != 8 || in.Word() != rgb) return none;
    in.SeekCur(in.Number(4));
    if (!ReadResources(in.Part(in.Number(4)), info)) return none;
    in.SeekCur(in.Number(4)); // the layers
    const bool hasRuns = in.Word() == 1;
    return !hasRuns || RunsFitTheirRows(in, info.size.width, std::int64_t(height) * channels) ? in.IfWhole(info) : none;
}

Found ReadSunRaster(std::string_view bytes)
{
    Fields in(bytes, Fields::BigEndian);
    if (in.Number(4) != 0x59A66A95) return none;
    const Size size{in.Side(), in.Side()};
    const int depth = in.Side();
    in.SeekCur(4);
    return (depth == 1 || depth == 8 || depth == 24 || depth == 32) && in.Number(4) <= 5 ? in.IfWhole({size}) : none;
}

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

Found ReadPcx(std::string_view bytes)
{
    Fields in(bytes, Fields::LittleEndian);
    const int maker = in.ReadByte(), version = in.ReadByte(), encoding = in.ReadByte();
    if (maker != 10 || version == 1 || version == 4 || version > 5 || encoding != 1) return none;
    in.ReadByte();
    const Rect box{in.Word(), in.Word(), in.Word(), in.Word()};
    return in.IfWhole({{box.Width() + 1, box.Height() + 1}, in.Word(), in.Word()});
}

Found ReadCut(std::string_view bytes)
{
    Fields in(bytes, Fields::LittleEndian);
    return in.IfWhole({{in.Word(), in.Word()}});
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

/// Whether each `mark` in the bytes is followed by a size that fits.
bool EachFits(std::string_view bytes, std::string_view mark, const auto& readSize)
{
    for (std::size_t at = 0; (at = bytes.find(mark, at)) != bytes.npos; ++at)
        if (Fields in(bytes.substr(at + mark.size()), Fields::BigEndian); !FitsMemory(readSize(in))) return false;
    return true;
}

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

Size ReadWbmpSize(std::string_view bytes)
{
    Fields in(bytes, Fields::BigEndian);
    const auto side = [&] {
        int value = 0;
        for (int byte = 0x80; byte & 0x80;)
            value = Saturated(value * std::int64_t(128) + ((byte = in.ReadByte()) & 127));
        return value;
    };
    return in.Word() == 0 ? Size{side(), side()} : Size();
}

bool IsSoundIcon(std::string_view bytes, int page)
{
    constexpr int firstOffsetAt = 18, entrySize = 16;
    Fields in(bytes, Fields::LittleEndian);
    in.SeekSet(firstOffsetAt + std::int64_t(entrySize) * (page - 1));
    in.SeekSet(in.Number(4));
    const std::string_view picture = in.Part(in.BytesLeft());
    if (const Found png = ReadPng(picture)) return in.IsGood() && FitsMemory(png->size);
    const auto header = DibHeader::Read(picture); // twice as high, for its mask
    return in.IsGood() && header && header->size == DibHeader::infoSize && header->compression == DibHeader::Plain &&
           header->pixels.height > 1 && header->GetRowSize() * (header->pixels.height / 2) <= std::ssize(picture);
}

bool IsSoundIff(std::string_view bytes)
{
    Fields file(bytes, Fields::BigEndian);
    if (!file.Takes("FORM")) return false;
    Fields in(file.Part(file.Number(4)), Fields::BigEndian);
    const bool isChunky = in.Part(4) == "PBM ";
    for (int planes = 0; file.IsGood() && in.IsGood();) {
        const std::string_view name = in.Part(4);
        const std::int64_t size = in.Number(4);
        if (name == "BODY") return isChunky ? planes == 8 : planes > 0;
        Fields chunk(in.Part(size + size % 2), Fields::BigEndian);
        if (name == "CMAP" && (planes == 0 || (planes <= 8 && size > 3 * 256))) break;
        if (name != "BMHD") continue;
        if (!FitsMemory({chunk.Word(), chunk.Word()})) break;
        chunk.SeekCur(4);
        planes = chunk.ReadByte();
        if (planes > 8 && planes != 24) break;
    }
    return false;
}

bool MayBeDecoded(PictureType type, std::string_view bytes, int page)
{
    const auto twoSides = [](Fields& in) { return Size{in.Side(), in.Side()}; };
    switch (type) {
    case PictureType::Jng:
    case PictureType::Mng: return EachFits(bytes, "IHDR", twoSides) && EachFits(bytes, "JHDR", twoSides);
    case PictureType::Icon: return IsSoundIcon(bytes, page);
    case PictureType::Iff: return IsSoundIff(bytes);
    case PictureType::Xbm: return FitsMemory(ReadXbmSize(bytes));
    case PictureType::Wbmp: return FitsMemory(ReadWbmpSize(bytes));
    case PictureType::Dds: {
        Fields in(bytes, Fields::LittleEndian);
        in.SeekSet(12);
        const Size size = twoSides(in); // a pixel takes at least 4 bits
        return FitsMemory(size) && size.width * size.height / 2 <= std::ssize(bytes);
    }
    default: return true;
    }
}

Found ReadByDecoding(PictureType type, std::string_view bytes, int page)
{
    const Bitmap bitmap = MayBeDecoded(type, bytes, page) ? Bitmap::Load(type, bytes, page) : Bitmap();
    if (!bitmap) return none;
    const auto dpi = [](int given) { return given == 72 ? 96 : given; }; // FreeImage says 72 when it does not know
    return PictureInfo{bitmap.GetSize(), dpi(bitmap.GetXDpi()), dpi(bitmap.GetYDpi())};
}

Found ReadHeader(PictureType type, std::string_view bytes, int page)
{
    using enum PictureType;
    switch (type) {
    case Bmp: return ReadBmp(bytes);
    case Gif: return ReadGif(bytes, page);
    case Jpeg: return ReadJpeg(bytes);
    case Png: return ReadPng(bytes);
    case Tiff: return ReadTiff(bytes, page);
    case Psd: return ReadPsd(bytes);
    case SunRaster: return ReadSunRaster(bytes);
    case Sgi: return ReadSgi(bytes);
    case Pcx: return ReadPcx(bytes);
    case Cut: return ReadCut(bytes);
    case PhotoCd: return PictureInfo{{768, 512}};
    case Wmf:
    case Emf: return ReadMetafile(type, bytes);
    default: return ReadByDecoding(type, bytes, page);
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
