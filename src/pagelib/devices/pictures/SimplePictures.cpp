#include "pagelib/devices/pictures/SimplePictures.h"
#include "image/codecs/bitmap/Dib.h"
#include "image/codecs/jpeg/RasterImageJPG.h"
#include "image/codecs/RasterImagePNG.h"
#include "image/codecs/tiff/RasterImageTIF.h"
#include "image/codecs/tiff/TiffFile.h"
#include <FreeImage.h>
#include <QColor>
#include <QHash>
#include <zlib.h>

namespace tyx {

namespace {

/// A byte of runs says 128 pixels at most, in two bytes.
bool MayHold(const CByteReader& in, bool isPacked, double bytes) { return (isPacked ? 64.0 : 1) * in.Left() >= bytes; }

bool Unpack(CByteReader& in, std::span<uchar> row)
{
    for (std::size_t at = 0; at < row.size() && !in.Failed();) {
        const int code = qint8(in.U8());
        if (code == INT8_MIN) continue;
        const std::size_t count = std::abs(code) + 1;
        if (count > row.size() - at) return false;
        if (code < 0) std::fill_n(&row[at], count, in.U8());
        else in.Read(&row[at], count);
        at += count;
    }
    return !in.Failed();
}

}

bool ReadCut(CByteReader& in, CRasterImage& image)
{
    enum { IsRun = 128 };
    const int width = in.U16(), height = in.U16();
    in.Skip(2);
    if (!MayHold(in, true, double(width) * height) || !image.Create(width, height, 8)) return false;
    image.SetGrayPalette();
    for (int row = 0; row < height; ++row) {
        uchar *to = image.GetLine(row), *const end = to + width;
        in.Skip(2); // the length of the row, which some writers leave at 0
        while (const int code = in.U8()) {
            const int count = code & ~IsRun;
            if (count > end - to) return false;
            if (code & IsRun) std::fill_n(to, count, in.U8());
            else in.Read(to, count);
            to += count;
        }
        if (to != end) return false;
    }
    return true;
}

// ---- IFF

namespace {

struct IffHeader {
    int width = 0, height = 0, planes = 0;
    bool hasMask = false, isPacked = false, isChunky = false, hasModifiedColors = false;
    QByteArray colors;

    int Lines() const { return isChunky ? 1 : planes + hasMask; } // for each row
    int LineBytes() const { return isChunky ? (width + 1) / 2 * 2 : (width + 15) / 16 * 2; }
    bool IsSound() const
    {
        return !hasModifiedColors && (isChunky ? planes == 8 : (planes > 0 && planes <= 8) || planes == 24);
    }
};

void SetPalette(const IffHeader& header, CRasterImage& image)
{
    const int count = header.colors.size() / 3;
    if (count == 0) image.SetGrayPalette();
    for (int i = 0; i < count; ++i) {
        const QRgb color = qRgb(header.colors[3 * i], header.colors[3 * i + 1], header.colors[3 * i + 2]);
        image.SetPaletteColor(i, color);
        if (header.planes == 6 && count == 32) image.SetPaletteColor(count + i, (color >> 1 & 0x7F7F7F) | 0xFF000000);
    }
}

bool ReadIffRows(CByteReader& in, const IffHeader& header, CRasterImage& image)
{
    const int lineBytes = header.LineBytes(), planes = header.planes;
    std::vector<uchar> lines(header.Lines() * lineBytes);
    for (int y = header.height - 1; y >= 0; --y) {
        for (auto line = lines.begin(); line != lines.end(); line += lineBytes)
            if (header.isPacked ? !Unpack(in, {line, line + lineBytes}) : !in.Read(&*line, lineBytes)) return false;
        for (int x = 0; x < header.width; ++x) {
            int value = header.isChunky ? lines[x] : 0;
            for (int plane = 0; plane < planes && !header.isChunky; ++plane)
                value |= PackedIndex(&lines[plane * lineBytes], x, 1) << plane;
            if (image.IsIndexed()) image.SetPixelIndex(x, y, value);
            else image.SetPixelColor(x, y, qRgb(value, value >> 8, value >> 16));
        }
    }
    return true;
}

}

bool ReadIff(CByteReader& in, CRasterImage& image)
{
    constexpr quint32 holdAndModify = 0x800;
    in.isBigEndian = true;
    if (in.Bytes(4) != "FORM") return false;
    in.Skip(4);
    IffHeader header;
    header.isChunky = in.Bytes(4) == "PBM ";
    while (!in.Failed()) {
        const QByteArray name = in.Bytes(4);
        const qint64 size = in.U32(), next = in.Position() + size + size % 2;
        if (name == "BMHD") {
            header.width = in.U16(), header.height = in.U16();
            in.Skip(4);
            header.planes = in.U8(), header.hasMask = in.U8() == 1, header.isPacked = in.U8() == 1;
        } else if (name == "CMAP") header.colors = in.Bytes(size);
        else if (name == "CAMG") header.hasModifiedColors = in.U32() & holdAndModify;
        else if (name == "BODY") break;
        in.Seek(next);
    }
    const double bytes = double(header.height) * header.Lines() * header.LineBytes();
    if (!header.IsSound() || !MayHold(in, header.isPacked, bytes)) return false;
    if (!image.Create(header.width, header.height, header.planes)) return false;
    SetPalette(header, image);
    return ReadIffRows(in, header, image);
}

// ---- MNG and JNG: pieces of PNG and JPEG files

namespace {

struct Chunk {
    QByteArray name, data, whole; // the last with its length and checksum

    static Chunk Read(CByteReader& in)
    {
        const QByteArray length = in.Bytes(4);
        CByteReader number(length);
        number.isBigEndian = true;
        const qint64 size = number.U32();
        const QByteArray rest = in.Bytes(size + 8);
        return {rest.left(4), rest.mid(4, size), length + rest};
    }
};

template <class Codec> bool Decode(const QByteArray& file, CRasterImage& image)
{
    CByteReader in(file);
    return Codec().Decode(in, image) && image.IsValid();
}

constexpr char pngSignature[] = "\x89PNG\r\n\x1A\n";

QByteArray GrayPng(const QByteArray& size, char depth, char interlace, const QByteArray& data)
{
    CByteWriter out;
    out.isBigEndian = true;
    const QByteArray header = "IHDR" + size + depth + QByteArray(3, 0) + interlace;
    out.Write(pngSignature), out.U32(header.size() - 4), out.Write(header);
    out.U32(crc32(0, reinterpret_cast<const Bytef*>(header.constData()), header.size()));
    out.Write(data), out.U32(0), out.Write("IEND\xAE\x42\x60\x82");
    return out.bytes;
}

bool ReadJng(CByteReader& in, const QByteArray& header, CRasterImage& image)
{
    enum { HasAlpha = 4, ColorType = 8, AlphaDepth = 12, AlphaInterlace = 15, HeaderSize };
    if (header.size() != HeaderSize) return false;
    QByteArray colors, alphaPng, alphaJpeg;
    for (Chunk chunk; !in.Failed() && chunk.name != "IEND" && chunk.name != "JSEP"; chunk = Chunk::Read(in)) {
        if (chunk.name == "JDAT") colors += chunk.data;
        if (chunk.name == "IDAT") alphaPng += chunk.whole;
        if (chunk.name == "JDAA") alphaJpeg += chunk.data;
    }
    if (!Decode<CRasterImageJPG>(colors, image)) return false;
    if (!(header[ColorType] & HasAlpha)) return true;
    CRasterImage alpha;
    return (alphaPng.isEmpty()
                   ? Decode<CRasterImageJPG>(alphaJpeg, alpha)
                   : Decode<CRasterImagePNG>(
                         GrayPng(header.left(8), header[AlphaDepth], header[AlphaInterlace], alphaPng), alpha)) &&
           alpha.ToGrayScale() && image.AlphaFromGray(alpha);
}

}

bool ReadMng(CByteReader& in, CRasterImage& image)
{
    const QByteArray signature = in.Bytes(8);
    if (signature != "\x8AMNG\r\n\x1A\n" && signature != "\x8BJNG\r\n\x1A\n") return false;
    QByteArray png;
    while (!in.Failed()) {
        const Chunk chunk = Chunk::Read(in);
        if (chunk.name == "JHDR") return ReadJng(in, chunk.data, image);
        if (chunk.name == "IHDR") png = pngSignature;
        if (!png.isEmpty()) png += chunk.whole;
        if (chunk.name == "IEND") break;
    }
    return Decode<CRasterImagePNG>(png, image);
}

// ---- Faxes

namespace {

struct FaxLines {
    int marks, lines; // the last mark may have no line behind it
    auto operator<=>(const FaxLines&) const = default;
};

/// Eleven zeros and a one mark where a line begins. The first may lack them, and some end the fax.
FaxLines CountLines(const QByteArray& fax, bool highestBitFirst)
{
    FaxLines found{!fax.startsWith('\0'), 0};
    qint64 zeros = 0;
    for (const char byte : fax)
        for (int i = 0; i < 8; ++i) {
            const bool isSet = byte >> (highestBitFirst ? 7 - i : i) & 1;
            if (isSet && zeros >= 11) ++found.marks;
            else if (isSet) found.lines = found.marks;
            zeros = isSet ? 0 : zeros + 1;
        }
    return found;
}

QByteArray TiffOf(const QByteArray& fax, int lines, bool highestBitFirst)
{
    CByteWriter out;
    if (CTiffFile file(out); file) {
        file.Set(TIFFTAG_IMAGEWIDTH, 1728);
        file.Set(TIFFTAG_IMAGELENGTH, lines);
        file.Set(TIFFTAG_ROWSPERSTRIP, lines);
        file.Set(TIFFTAG_COMPRESSION, COMPRESSION_CCITTFAX3);
        file.Set(TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_MINISWHITE);
        file.Set(TIFFTAG_FILLORDER, highestBitFirst ? FILLORDER_MSB2LSB : FILLORDER_LSB2MSB);
        libTiff().WriteRawStrip(file, 0, const_cast<char*>(fax.constData()), fax.size());
    }
    return out.bytes;
}

}

bool ReadFaxG3(CByteReader& in, CRasterImage& image)
{
    QByteArray fax = in.Bytes(in.Left());
    const FaxLines highestFirst = CountLines(fax, true), lowestFirst = CountLines(fax, false);
    const bool isHighestFirst = highestFirst >= lowestFirst; // in the wrong order, some marks are missing
    const int lines = std::max(highestFirst, lowestFirst).lines;
    if (lines < 2) return false; // any bytes are one
    const QByteArray mark(isHighestFirst ? "\0\1" : "\0\x80", 2);
    if (!fax.startsWith('\0')) fax.prepend(mark);
    fax += mark.repeated(lines); // white lines, in place of those that damage has joined to others
    return Decode<CRasterImageTIF>(TiffOf(fax, lines, isHighestFirst), image);
}

// ---- Icons and cursors

bool ReadIcon(CByteReader& in, CRasterImage& image)
{
    constexpr int firstOffsetAt = 18, entrySize = 16;
    in.Seek(firstOffsetAt + qint64(entrySize) * image.GetFrame());
    in.Seek(in.U32());
    if (in.Peek(8) == pngSignature) return Decode<CRasterImagePNG>(in.Bytes(in.Left()), image);

    DibHeader dib = DibHeader::Read(in);
    dib.height /= 2; // the other half is the mask
    if (in.Failed() || dib.size != DibHeader::usualSize || !dib.HasKnownDepth() || dib.compression) return false;
    if (dib.width < 1 || dib.height < 1 || double(dib.RowBytes()) * dib.height > in.Left()) return false;
    if (!image.Create(dib.width, dib.height, dib.bits) || !image.AlphaCreate()) return false;
    ReadDibPalette(in, dib, image);
    ReadDibRows(in, dib, image);
    const std::span alpha(image.AlphaGetPointer(0, 0), dib.width * dib.height);
    if (std::ranges::all_of(alpha, std::logical_not())) std::ranges::fill(alpha, 255); // the mask alone counts
    std::vector<uchar> mask(PaddedRowBytes(dib.width, 1));
    for (int y = 0; y < dib.height && in.Read(mask.data(), mask.size()); ++y)
        for (int x = 0; x < dib.width; ++x)
            if (PackedIndex(mask.data(), x, 1)) image.AlphaSet(x, y, 0);
    return true;
}

// ---- PSD

bool ReadPsd(CByteReader& in, CRasterImage& image)
{
    constexpr int rgb = 3;
    in.isBigEndian = true;
    if (in.Bytes(4) != "8BPS" || in.U16() != 1) return false;
    in.Skip(6);
    const int channels = in.U16(), height = in.I32(), width = in.I32(), depth = in.U16(), mode = in.U16();
    if (channels < 3 || channels > 56 || depth != 8 || mode != rgb) return false;
    in.Skip(in.U32()); // the palette
    in.Skip(in.U32()); // the resources
    const qint64 layersSize = in.U32(), layersEnd = in.Position() + layersSize;
    in.Skip(layersSize ? 4 : 0);
    const bool hasAlpha = layersSize && channels > 3 && in.I16() < 0; // else the fourth channel is a saved selection
    in.Seek(layersEnd);

    const bool isPacked = in.U16() == 1;
    CByteReader lengths(isPacked ? in.Bytes(2LL * height * channels) : QByteArray());
    lengths.isBigEndian = true;
    if (width < 1 || !MayHold(in, isPacked, 3.0 * width * height) || !image.Create(width, height, 24)) return false;
    if (hasAlpha && !image.AlphaCreate()) return false;
    std::vector<uchar> row(width);
    for (int channel = 0; channel < 3 + hasAlpha; ++channel)
        for (int y = height - 1; y >= 0; --y) {
            CByteReader runs(isPacked ? in.Bytes(lengths.U16()) : QByteArray());
            if (isPacked ? !Unpack(runs, row) : !in.Read(row.data(), width)) return false;
            if (channel == 3) std::ranges::copy(row, image.AlphaGetPointer(0, y));
            else
                for (int x = 0; x < width; ++x) image.GetBits(y)[3 * x + 2 - channel] = row[x];
        }
    return true;
}

// ---- XPM

namespace {

/// "c light blue m black": the colour for a screen, or else one that a poorer screen gets.
QRgb XpmColor(const QByteArray& description)
{
    const QByteArrayList words = description.simplified().split(' '), keys{"c", "g", "g4", "m", "s"};
    QByteArray color;
    for (const QByteArray& key : keys) {
        for (qsizetype i = words.indexOf(key) + 1; i > 0 && i < words.size() && !keys.contains(words[i]); ++i)
            color += words[i];
        if (!color.isEmpty()) break;
    }
    if (color.toLower() == "none") return qRgba(0, 0, 0, 0);
    if (color.startsWith('#')) return QColor(QString::fromLatin1(color)).rgb();
    BYTE red = 0, green = 0, blue = 0;
    FreeImage_LookupX11Color(color.constData(), &red, &green, &blue);
    return qRgb(red, green, blue);
}

}

bool ReadXpm(CByteReader& in, CRasterImage& image)
{
    const QByteArray text = in.Bytes(in.Size());
    const QByteArrayList parts = text.mid(text.indexOf('{')).split('"'); // every other one is a string
    const auto string = [&](qsizetype i) { return parts.value(2 * i + 1); };
    const QByteArrayList numbers = string(0).simplified().split(' ');
    const int width = numbers.value(0).toInt(), height = numbers.value(1).toInt(), colors = numbers.value(2).toInt(),
              codeSize = numbers.value(3).toInt();
    if (colors < 1 || codeSize < 1 || parts.size() / 2 <= qint64(colors) + height) return false;
    if (double(width) * height * codeSize > text.size()) return false;
    if (!image.Create(width, height, colors <= 256 ? 8 : 24)) return false;

    QHash<QByteArray, std::pair<int, QRgb>> palette;
    for (int i = 0; i < colors; ++i) {
        const QByteArray entry = string(1 + i);
        const QRgb color = XpmColor(entry.mid(codeSize));
        palette[entry.left(codeSize)] = {i, color};
        image.SetPaletteColor(i, color);
    }
    for (int line = 0; line < height; ++line) {
        const QByteArray row = string(1 + colors + line);
        if (row.size() < qint64(width) * codeSize) return false;
        for (int x = 0; x < width; ++x) {
            const auto found = palette.constFind(QByteArray::fromRawData(row.constData() + x * codeSize, codeSize));
            if (found == palette.cend()) return false;
            if (image.IsIndexed()) image.GetLine(line)[x] = found->first;
            else image.SetPixelColor(x, height - 1 - line, qAlpha(found->second) ? found->second : qRgb(255, 255, 255));
        }
    }
    return true;
}

}
