#include "image/codecs/RasterImagePCX.h"

namespace {

const int headerSize = 128, manufacturer = 10, version = 5, runLength = 1, paletteMark = 12;
const int runMark = 0xC0, longestRun = 63;

void ReadColors(CByteReader& in, std::span<QRgb> colors)
{
    for (QRgb& color : colors) {
        const int red = in.U8(), green = in.U8(), blue = in.U8();
        color = qRgb(red, green, blue);
    }
}

void WriteColors(std::span<const QRgb> colors, CByteWriter& out)
{
    for (const QRgb color : colors) out.U8(qRed(color)), out.U8(qGreen(color)), out.U8(qBlue(color));
}

void WriteRuns(std::span<const uchar> bytes, CByteWriter& out)
{
    for (size_t at = 0, count; at < bytes.size(); at += count) {
        for (count = 1; count < longestRun && at + count < bytes.size() && bytes[at + count] == bytes[at];) ++count;
        if (count > 1 || bytes[at] >= runMark) out.U8(runMark | count);
        out.U8(bytes[at]);
    }
}

void WriteBitPlane(const CRasterImage& image, int y, int plane, int lineBytes, CByteWriter& out)
{
    const int inversion = IsInverted(image);
    std::vector<uchar> line(lineBytes);
    for (int x = 0; x < image.GetWidth(); ++x)
        line[x / 8] |= ((PackedIndex(image.GetBits(y), x, image.GetBpp()) ^ inversion) >> plane & 1) << (7 - x % 8);
    WriteRuns(line, out);
}

void WriteBytePlane(const CRasterImage& image, int y, int plane, CByteWriter& out)
{
    const uchar* const row = image.GetBits(y);
    std::vector<uchar> line(image.GetWidth());
    for (int x = 0; x < image.GetWidth(); ++x)
        line[x] = image.IsIndexed() ? row[x] : plane < 3 ? row[3 * x + 2 - plane] : image.AlphaGet(x, y);
    WriteRuns(line, out);
    out.Zeros(image.GetWidth() % 2);
}

}

struct CRasterImagePCX::Header {
    int width = 0, height = 0, xDpi = 0, yDpi = 0;
    int planes = 0, bits = 0, lineBytes = 0; // the last two of one plane
    std::array<QRgb, 16> palette;

    bool IsTrueColor() const { return bits == 8 && planes >= 3; }
    qint64 PlainBytes() const { return qint64(height) * planes * lineBytes; }
    void Store(const uchar* line, int y, CRasterImage& image) const;
};

void CRasterImagePCX::Header::Store(const uchar* line, int y, CRasterImage& image) const
{
    uchar* const row = image.GetBits(y);
    if (IsTrueColor()) {
        for (int x = 0; x < width; ++x) ToBgr(qRgb(line[x], line[lineBytes + x], line[2 * lineBytes + x]), row + 3 * x);
        if (planes == 4) memcpy(image.AlphaGetPointer(0, y), line + 3 * lineBytes, width);
        return;
    }
    for (int x = 0; x < width; ++x) {
        int index = 0;
        for (int plane = 0; plane < planes; ++plane) index |= PackedIndex(line + plane * lineBytes, x, bits) << plane;
        image.SetPixelIndex(x, y, index);
    }
}

bool CRasterImagePCX::ReadHeader(CByteReader& in, Header& header)
{
    if (in.Left() < headerSize) return Fail("Can't read PCX image");
    if (in.U8() != manufacturer) return Fail("Error: Not a PCX file");
    in.Skip(1);
    if (in.U8() != runLength) return Fail("PCX file has unknown encoding scheme");
    const int bits = header.bits = in.U8(), left = in.U16(), top = in.U16();
    header.width = in.U16() - left + 1, header.height = in.U16() - top + 1;
    header.xDpi = in.U16(), header.yDpi = in.U16();
    ReadColors(in, header.palette);
    in.Skip(1);
    header.planes = in.U8(), header.lineBytes = in.U16();
    in.Seek(headerSize);

    if (header.planes > 4) return Fail("Can't handle image with more than 4 planes");
    if (header.planes > 1 && bits != 1 && !header.IsTrueColor()) return Fail("Can't handle more than 1 bit per pixel");
    const bool isSound = header.width > 0 && header.height > 0 && header.planes > 0 &&
                         (bits == 1 || bits == 2 || bits == 4 || bits == 8) &&
                         header.lineBytes * 8 >= header.width * bits;
    return (isSound && header.PlainBytes() <= in.Left() * longestRun / 2) || Fail("corrupted PCX");
}

QSize CRasterImagePCX::ReadSize(CByteReader& in)
{
    Header header;
    return ReadHeader(in, header) ? QSize(header.width, header.height) : QSize();
}

// A run may go on from one line into the next.
bool CRasterImagePCX::ReadPixels(CByteReader& in, const Header& header, CRasterImage& image)
{
    std::vector<uchar> line(header.planes * header.lineBytes);
    int count = 0, value = 0;
    for (int y = header.height - 1; y >= 0; --y) {
        for (uchar& byte : line) {
            while (count == 0) {
                value = in.U8(), count = 1;
                if (value >= runMark) count = value - runMark, value = in.U8();
            }
            byte = value, --count;
        }
        if (in.Failed()) return Fail("corrupted PCX");
        header.Store(line.data(), y, image);
    }
    return count == 0 || Fail("repeat count spans end of image");
}

bool CRasterImagePCX::Decode(CByteReader& in, CRasterImage& image)
{
    Header header;
    if (!ReadHeader(in, header)) return false;
    if (!image.Create(header.width, header.height, header.bits * header.planes, ImageType::Pcx)) return false;
    if (header.IsTrueColor() && header.planes == 4 && !image.AlphaCreate()) return false;
    image.SetXDPI(header.xDpi);
    image.SetYDPI(header.yDpi);
    if (!ReadPixels(in, header, image)) return false;

    if (image.GetBpp() == 1) image.SetGrayPalette();
    if (image.GetBpp() == 4) image.SetPalette(header.palette);
    if (image.GetBpp() != 8) return true;
    if (in.U8() != paletteMark) return Fail("bad color map signature");
    std::array<QRgb, 256> palette;
    ReadColors(in, palette);
    image.SetPalette(palette);
    return !in.Failed() || Fail("corrupted PCX");
}

bool CRasterImagePCX::Encode(const CRasterImage& image, CByteWriter& out)
{
    const int depth = image.GetBpp(), bits = depth < 8 ? 1 : 8;
    const int planes = depth / bits + (depth == 24 && image.AlphaIsValid());
    const qint64 lineBytes = (qint64(image.GetWidth()) * bits + 15) / 16 * 2;
    if (image.GetWidth() > 0x10000 || image.GetHeight() > 0x10000 || lineBytes > 0xFFFF)
        return Fail("Can't save this image as PCX");

    out.U8(manufacturer), out.U8(version), out.U8(runLength), out.U8(bits);
    out.U16(0), out.U16(0), out.U16(image.GetWidth() - 1), out.U16(image.GetHeight() - 1);
    out.U16(image.GetXDPI()), out.U16(image.GetYDPI());
    std::array<QRgb, 16> colors{};
    if (depth == 1) colors[1] = qRgb(255, 255, 255);
    WriteColors(depth == 4 ? image.GetPalette() : colors, out);
    out.U8(0), out.U8(planes), out.U16(lineBytes), out.U16(!image.IsIndexed());
    out.Zeros(headerSize - out.bytes.size());

    for (int y = image.GetHeight() - 1; y >= 0; --y)
        for (int plane = 0; plane < planes; ++plane) {
            if (bits == 1) WriteBitPlane(image, y, plane, lineBytes, out);
            else WriteBytePlane(image, y, plane, out);
        }
    if (depth == 8) out.U8(paletteMark), WriteColors(image.GetPalette(), out);
    return true;
}
