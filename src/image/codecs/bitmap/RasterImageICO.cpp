#include "image/codecs/bitmap/RasterImageICO.h"
#include "image/codecs/bitmap/Dib.h"
#include <bitset>
#include <QSet>

namespace {

const int directorySize = 6, entrySize = 16;

int ReadEntryCount(CByteReader& in)
{
    const int reserved = in.U16(), kind = in.U16(), count = in.U16();
    return reserved == 0 && (kind == 1 || kind == 2) && in.Left() >= count * entrySize ? count : 0;
}

// Leaves the reader before the palette.
std::optional<DibHeader> ReadEntry(CByteReader& in, int entry)
{
    in.Seek(directorySize + entry * entrySize);
    const int width = in.U8(), height = in.U8();
    in.Skip(10);
    in.Seek(in.U32());
    DibHeader dib = DibHeader::Read(in);
    dib.width = width, dib.height = height; // the header counts the rows of the mask too
    if (in.Failed() || dib.size != DibHeader::usualSize || !dib.HasKnownDepth()) return {};
    if (in.Left() < dib.RowBytes() * height) return {};
    return dib;
}

template <class Visit> void ForEachPixel(const CRasterImage& image, Visit visit)
{
    for (int y = 0; y < image.GetHeight(); ++y)
        for (int x = 0; x < image.GetWidth(); ++x) visit(x, y);
}

// These two say what the alpha plane says in a simpler way, where there is one.
bool HideByIndex(CRasterImage& image)
{
    std::bitset<256> isUsed;
    ForEachPixel(image, [&](int x, int y) { isUsed.set(image.GetPixelIndex(x, y)); });
    int unused = 0;
    while (unused < image.GetNumColors() && isUsed[unused]) ++unused;
    if (unused == image.GetNumColors()) return false;
    ForEachPixel(image, [&](int x, int y) {
        if (image.AlphaGet(x, y) == 0) image.SetPixelIndex(x, y, unused);
    });
    image.SetTransIndex(unused);
    return true;
}

bool HideByColor(CRasterImage& image)
{
    QSet<QRgb> hidden, shown;
    ForEachPixel(image,
        [&](int x, int y) { (image.AlphaGet(x, y) ? shown : hidden) << (image.GetPixelColor(x, y) & RGB_MASK); });
    if (hidden.size() != 1 || shown.intersects(hidden)) return false;
    image.SetTransColor(*hidden.begin());
    image.SetTransIndex(0);
    return true;
}

bool ApplyMask(const QByteArray& mask, CRasterImage& image)
{
    if (mask.count('\xFF') == mask.size()) { // such a cursor inverts what it stands on
        image.Invert();
        image.SetTransIndex(0);
        return true;
    }
    const bool hadAlpha = image.AlphaIsValid();
    if (!image.AlphaCreate()) return false;
    const auto* rows = reinterpret_cast<const uchar*>(mask.constData());
    bool hidesAny = false;
    ForEachPixel(image, [&](int x, int y) {
        if (!PackedIndex(rows + y * PaddedRowBytes(image.GetWidth(), 1), x, 1)) return;
        image.AlphaSet(x, y, 0);
        hidesAny = true;
    });
    if (!hadAlpha && (!hidesAny || (image.IsIndexed() ? HideByIndex(image) : HideByColor(image)))) image.AlphaDelete();
    return true;
}

}

QSize CRasterImageICO::ReadSize(CByteReader& in)
{
    const auto dib = ReadEntryCount(in) > 0 ? ReadEntry(in, 0) : std::nullopt;
    return dib ? QSize(dib->width, dib->height) : QSize();
}

bool CRasterImageICO::Decode(CByteReader& in, CRasterImage& image)
{
    image.SetNumFrames(ReadEntryCount(in));
    if (image.GetFrame() < 0 || image.GetFrame() >= image.GetNumFrames()) return false;
    const auto dib = ReadEntry(in, image.GetFrame());
    if (!dib || !image.Create(dib->width, dib->height, dib->bits, ImageType::Ico)) return false;
    ReadDibPalette(in, *dib, image);
    if (in.Left() < dib->RowBytes() * dib->height || (dib->bits == 32 && !image.AlphaCreate())) return false;
    ReadDibRows(in, *dib, image);
    const QByteArray mask = in.Bytes(PaddedRowBytes(dib->width, 1) * dib->height);
    return mask.isEmpty() || ApplyMask(mask, image);
}

bool CRasterImageICO::Encode(const CRasterImage& image, CByteWriter& out)
{
    const int width = image.GetWidth(), height = image.GetHeight();
    if (width > 255 || height > 255) return Fail("Can't save this image as icon");
    CRasterImage mask(width, height, 1);
    ForEachPixel(image, [&](int x, int y) {
        mask.SetPixelIndex(x, y, image.IsTransparent(x, y) || qAlpha(image.GetPixelColor(x, y)) == 0);
    });
    const int bits = !image.IsIndexed() && image.AlphaIsValid() ? 32 : image.GetBpp();
    const quint32 pixelBytes = PaddedRowBytes(width, bits) * height, maskBytes = mask.GetRowBytes() * height;

    out.U16(0), out.U16(1), out.U16(1); // icons, one of them
    out.U8(width), out.U8(height), out.U8(image.GetNumColors()), out.U8(0);
    out.U16(1), out.U16(bits);
    out.U32(DibHeader::usualSize + 4 * image.GetNumColors() + pixelBytes + maskBytes);
    out.U32(directorySize + entrySize);
    DibHeader{.width = width, .height = 2 * height, .bits = bits, .imageSize = pixelBytes}.Write(out);
    WriteDibPalette(image, out);
    if (bits == 32) ForEachPixel(image, [&](int x, int y) { out.U32(image.GetPixelColor(x, y)); });
    else out.Write(image.GetBits(), pixelBytes);
    out.Write(mask.GetBits(), maskBytes);
    return true;
}
