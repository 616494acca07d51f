#include "image/codecs/RasterImageTGA.h"

namespace {

enum Kind { Mapped = 1, TrueColor, Gray, RunLength = 8 };
enum Descriptor { RightToLeft = 0x10, TopToBottom = 0x20 };

bool IsColorDepth(int bits) { return bits == 15 || bits == 16 || bits == 24 || bits == 32; }
int BytesOf(int bits) { return (bits + 7) / 8; }

QRgb ColorOf(const uchar* stored, int bits)
{
    if (bits >= 24) return FromBgr(stored);
    const int word = stored[0] | stored[1] << 8;
    return qRgb(word >> 7 & 0xF8, word >> 2 & 0xF8, word << 3 & 0xF8);
}

/// Run-length packets, which may go on from one row into the next.
class CPackets {
public:
    CPackets(CByteReader& in, int pixelBytes) : in(in), pixelBytes(pixelBytes) {}

    void Fill(std::span<uchar> row)
    {
        for (size_t at = 0; at < row.size(); at += pixelBytes, --left) {
            const bool isFirst = left == 0;
            if (isFirst) {
                const int header = in.U8();
                isRun = header & 128, left = (header & 127) + 1;
            }
            if (isFirst || !isRun) in.Read(pixel, pixelBytes);
            std::copy_n(pixel, pixelBytes, &row[at]);
        }
    }

    bool HaveEnded() const { return left == 0; }

private:
    CByteReader& in;
    int pixelBytes, left = 0;
    bool isRun = false;
    uchar pixel[4] = {};
};

}

struct CRasterImageTGA::Header {
    int kind = 0, width = 0, height = 0, bits = 0, descriptor = 0;
    bool isRunLength = false;
    std::array<QRgb, 256> palette;

    bool HasAlpha() const { return bits == 32 || (kind == Gray && bits == 16); } // in the last byte of a pixel
    void Store(const uchar* stored, int y, CRasterImage& image) const;
};

void CRasterImageTGA::Header::Store(const uchar* stored, int y, CRasterImage& image) const
{
    uchar* const row = image.GetBits(y);
    if (bits == 8 || bits == 24) return void(memcpy(row, stored, width * BytesOf(bits)));
    uchar* const alpha = image.AlphaGetPointer(0, y);
    for (int x = 0; x < width; ++x, stored += BytesOf(bits)) {
        ToBgr(kind == Gray ? qRgb(*stored, *stored, *stored) : ColorOf(stored, bits), row + 3 * x);
        if (alpha) alpha[x] = stored[BytesOf(bits) - 1];
    }
}

// There is no signature: only a header that makes sense throughout tells a TGA from other files.
bool CRasterImageTGA::ReadHeader(CByteReader& in, Header& header)
{
    const int idLength = in.U8(), mapType = in.U8(), imageType = in.U8();
    const int firstColor = in.U16(), colors = in.U16(), colorBits = in.U8();
    in.Skip(4);
    header.width = in.U16(), header.height = in.U16(), header.bits = in.U8(), header.descriptor = in.U8();
    if (in.Failed()) return Fail("Not a TGA");
    header.kind = imageType & ~RunLength, header.isRunLength = imageType & RunLength;
    if (header.kind < Mapped || header.kind > Gray) return Fail("Unknown TGA image type");
    const bool isMapSound =
        mapType == 0 ? header.kind != Mapped : mapType == 1 && (colors == 0 || IsColorDepth(colorBits));
    if (header.width == 0 || header.height == 0 || colors > 256 || !isMapSound) return Fail("bad TGA header");
    if (header.bits != 8 && !IsColorDepth(header.bits)) return Fail("bad TGA header");

    in.Skip(idLength);
    header.palette.fill(qRgb(0, 0, 0));
    for (int index = firstColor; mapType == 1 && index < firstColor + colors; ++index) {
        uchar entry[4];
        if (in.Read(entry, BytesOf(colorBits)) && index < 256) header.palette[index] = ColorOf(entry, colorBits);
    }
    const int pixelBytes = BytesOf(header.bits);
    const qint64 mostPixels = header.isRunLength ? in.Left() / (1 + pixelBytes) * 128 : in.Left() / pixelBytes;
    return mostPixels >= qint64(header.width) * header.height || Fail("corrupted TGA");
}

QSize CRasterImageTGA::ReadSize(CByteReader& in)
{
    Header header;
    return ReadHeader(in, header) ? QSize(header.width, header.height) : QSize();
}

bool CRasterImageTGA::Decode(CByteReader& in, CRasterImage& image)
{
    Header header;
    if (!ReadHeader(in, header) || !image.Create(header.width, header.height, header.bits, ImageType::Tga))
        return false;
    if (header.HasAlpha() && !image.AlphaCreate()) return false;
    if (header.kind == Gray) image.SetGrayPalette();
    else image.SetPalette(header.palette);

    CPackets packets(in, BytesOf(header.bits));
    std::vector<uchar> stored(header.width * BytesOf(header.bits));
    for (int row = 0; row < header.height; ++row) {
        if (in.Failed()) return Fail("corrupted TGA"); // only the last row may be cut short
        if (header.isRunLength) packets.Fill(stored);
        else in.Read(stored.data(), stored.size());
        header.Store(stored.data(), header.descriptor & TopToBottom ? header.height - 1 - row : row, image);
    }
    if (!packets.HaveEnded()) return Fail("corrupted TGA"); // they hold more than the picture
    return !(header.descriptor & RightToLeft) || image.Mirror();
}

bool CRasterImageTGA::Encode(const CRasterImage& image, CByteWriter& out)
{
    const int width = image.GetWidth(), height = image.GetHeight();
    if (image.GetBpp() < 8) return Fail("Bit depth must be 8 or 24");
    if (width > 0xFFFF || height > 0xFFFF) return Fail("Can't save this image as TGA");
    const bool isMapped = image.IsIndexed(), hasAlpha = !isMapped && image.AlphaIsValid();
    out.U8(0), out.U8(isMapped), out.U8(isMapped ? Mapped : TrueColor);
    out.U16(0), out.U16(image.GetNumColors()), out.U8(isMapped ? 24 : 0);
    out.Zeros(4);
    out.U16(width), out.U16(height), out.U8(hasAlpha ? 32 : image.GetBpp()), out.U8(0);
    for (const QRgb color : image.GetPalette()) out.U8(qBlue(color)), out.U8(qGreen(color)), out.U8(qRed(color));

    for (int y = 0; y < height; ++y) {
        if (!hasAlpha) out.Write(image.GetBits(y), width * image.GetBpp() / 8);
        for (int x = 0; hasAlpha && x < width; ++x) {
            out.Write(image.GetBits(y) + 3 * x, 3);
            out.U8(image.AlphaGet(x, y) * image.GetAlphaMax() / 255);
        }
    }
    return true;
}
