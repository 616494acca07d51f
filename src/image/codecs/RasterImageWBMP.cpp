#include "image/codecs/RasterImageWBMP.h"

static const int longestWritten = 255, more = 0x80;

// Seven bits a byte, the high ones first; 0 for a number that is too long.
static int ReadNumber(CByteReader& in)
{
    for (int value = 0, count = 0; count < 4; ++count) {
        const int byte = in.U8();
        value = value << 7 | (byte & ~more);
        if (!(byte & more)) return value;
    }
    return 0;
}

static void WriteNumber(int value, CByteWriter& out)
{
    if (value >= more) out.U8(more | value >> 7);
    out.U8(value & ~more);
}

static qint64 LineBytes(int width) { return (width + 7) / 8; }

bool CRasterImageWBMP::ReadHeader(CByteReader& in, QSize& size)
{
    if (in.Left() < 4) return Fail("Not a WBMP");
    if (in.U8() != 0) return Fail("Unsupported WBMP type");
    in.Skip(1);
    size = {ReadNumber(in), ReadNumber(in)};
    return (!size.isEmpty() && LineBytes(size.width()) * size.height() <= in.Left()) || Fail("Corrupted WBMP");
}

QSize CRasterImageWBMP::ReadSize(CByteReader& in)
{
    QSize size;
    return ReadHeader(in, size) ? size : QSize();
}

bool CRasterImageWBMP::Decode(CByteReader& in, CRasterImage& image)
{
    QSize size;
    if (!ReadHeader(in, size) || !image.Create(size.width(), size.height(), 1, ImageType::Wbmp)) return false;
    image.SetGrayPalette();
    for (int row = 0; row < size.height(); ++row) in.Read(image.GetLine(row), LineBytes(size.width()));
    return !in.Failed() || Fail("Corrupted WBMP");
}

bool CRasterImageWBMP::Encode(const CRasterImage& image, CByteWriter& out)
{
    const int width = image.GetWidth(), height = image.GetHeight();
    if (image.GetBpp() != 1 || width > longestWritten || height > longestWritten)
        return Fail("Can't save this image as WBMP");
    out.Zeros(2);
    WriteNumber(width, out), WriteNumber(height, out);
    const int inversion = IsInverted(image) ? 0xFF : 0;
    for (int row = 0; row < height; ++row)
        for (int i = 0; i < LineBytes(width); ++i) out.U8(image.GetLine(row)[i] ^ inversion);
    return true;
}
