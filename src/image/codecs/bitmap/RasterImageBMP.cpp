#include "image/codecs/bitmap/RasterImageBMP.h"
#include "image/codecs/bitmap/Dib.h"
#include <bit>

namespace {

const int fileHeaderSize = 14;

bool IsAcceptable(const DibHeader& dib)
{
    if (!dib.HasKnownDepth() || dib.width < 1 || dib.height == 0 || dib.height == INT_MIN) return false;
    if (dib.size == DibHeader::coreSize || dib.size == DibHeader::usualSize) return true;
    return dib.size > DibHeader::usualSize && dib.size <= DibHeader::longestSize && dib.planes == 1;
}

bool IsRunLength(const DibHeader& dib)
{
    return dib.bits <= 8 && (dib.compression == DibHeader::Rle8 || dib.compression == DibHeader::Rle4);
}

bool IsPlain(const DibHeader& dib)
{
    return dib.compression == DibHeader::None ||
           (dib.compression == DibHeader::BitFields && (dib.bits == 16 || dib.bits == 32));
}

// Some writers leave the alpha of all pixels at 0, and mean an opaque picture.
bool IsSeen(const CRasterImage& image)
{
    const uchar* alpha = image.AlphaGetPointer(0, 0);
    return std::any_of(alpha, alpha + qint64(image.GetWidth()) * image.GetHeight(), [](uchar each) { return each; });
}

// What leaves the picture is dropped.
void ReadRuns(CByteReader& in, int bits, CRasterImage& image)
{
    enum { EndOfLine, EndOfBitmap, Move };
    int x = 0, y = 0;
    const auto advance = [&](int count) { x = std::min(x + count, image.GetWidth()); };
    while (y < image.GetHeight()) {
        const uchar count = in.U8(), code = in.U8();
        if (in.Failed() || (count == 0 && code == EndOfBitmap)) return;
        if (count > 0) {
            for (int i = 0; i < count; ++i) image.SetPixelIndex(x + i, y, PackedIndex(&code, i % (8 / bits), bits));
            advance(count);
        } else if (code == EndOfLine) {
            x = 0, ++y;
        } else if (code == Move) {
            advance(in.U8());
            y += in.U8();
        } else {
            uchar indexes[256];
            if (!in.Read(indexes, (code * bits + 15) / 16 * 2)) return;
            for (int i = 0; i < code; ++i) image.SetPixelIndex(x + i, y, PackedIndex(indexes, i, bits));
            advance(code);
        }
    }
}

}

struct CRasterImageBMP::Header {
    qint64 pixelsAt = 0; // 0: right after the palette
    DibHeader dib;
};

bool CRasterImageBMP::ReadHeader(CByteReader& in, Header& header)
{
    if (in.Left() < fileHeaderSize) return Fail("Not a BMP");
    if (in.Peek(2) == "BM") {
        in.Skip(10);
        header.pixelsAt = in.U32();
    }
    const qint64 start = in.Position();
    const DibHeader& dib = header.dib = DibHeader::Read(in);
    // They follow the usual header, and are the first further fields of a longer one, which may have a fourth.
    if (dib.compression == DibHeader::BitFields)
        header.dib.masks = {in.U32(), in.U32(), in.U32(), dib.size >= DibHeader::usualSize + 16 ? in.U32() : 0};
    if (in.Position() < start + dib.size) in.Seek(start + dib.size);
    if (in.Failed() || !IsAcceptable(dib)) return Fail("Error reading BMP info");
    if (IsRunLength(dib)) return true;
    if (!IsPlain(dib)) return Fail(dib.bits <= 8 ? "compression type not supported" : "unknown compression");

    const qint64 left = in.Size() - std::max(header.pixelsAt, in.Position());
    const qint64 padding = dib.RowBytes() - (dib.width * dib.bits + 7) / 8; // some writers spare it after the last row
    return (left + padding) / dib.RowBytes() >= std::abs(dib.height) || Fail("corrupted BMP");
}

QSize CRasterImageBMP::ReadSize(CByteReader& in)
{
    Header header;
    return ReadHeader(in, header) ? QSize(header.dib.width, std::abs(header.dib.height)) : QSize();
}

bool CRasterImageBMP::Decode(CByteReader& in, CRasterImage& image)
{
    Header header;
    const DibHeader& dib = header.dib;
    if (!ReadHeader(in, header) || !image.Create(dib.width, std::abs(dib.height), dib.bits, ImageType::Bmp))
        return false;
    image.SetXDPI(DpiOfPerMetre(dib.xPerMetre));
    image.SetYDPI(DpiOfPerMetre(dib.yPerMetre));
    ReadDibPalette(in, dib, image);
    if (header.pixelsAt != 0) in.Seek(header.pixelsAt);
    if (in.Failed()) return Fail("corrupted BMP");

    if (IsRunLength(dib)) {
        ReadRuns(in, dib.compression == DibHeader::Rle8 ? 8 : 4, image);
        return dib.height > 0 || image.Flip();
    }
    const bool hasAlpha = dib.compression == DibHeader::BitFields && dib.masks[3] != 0;
    if (hasAlpha && !image.AlphaCreate()) return false;
    ReadDibRows(in, dib, image);
    if (hasAlpha && !IsSeen(image)) image.AlphaDelete();
    return true;
}

bool CRasterImageBMP::Encode(const CRasterImage& image, CByteWriter& out)
{
    const quint32 pixelBytes = image.GetRowBytes() * image.GetHeight();
    const quint32 fileSize = fileHeaderSize + image.GetSize();
    out.Write("BM");
    out.U32(fileSize), out.U32(0), out.U32(fileSize - pixelBytes);
    const DibHeader dib{.width = image.GetWidth(),
        .height = image.GetHeight(),
        .bits = image.GetBpp(),
        .imageSize = pixelBytes,
        .xPerMetre = qint32(PerMetreOfDpi(image.GetXDPI())),
        .yPerMetre = qint32(PerMetreOfDpi(image.GetYDPI())),
        .colors = quint32(image.GetNumColors())};
    dib.Write(out);
    WriteDibPalette(image, out);
    out.Write(image.GetBits(), pixelBytes);
    return true;
}
