#include "image/codecs/bitmap/Dib.h"
#include <bit>

DibHeader DibHeader::Read(CByteReader& in)
{
    const quint32 size = in.U32();
    if (size == coreSize) return {size, in.U16(), in.U16(), in.U16(), in.U16()};
    const DibHeader header{
        size, in.I32(), in.I32(), in.U16(), in.U16(), in.U32(), in.U32(), in.I32(), in.I32(), in.U32()};
    in.Skip(4); // how many colours are important
    return header;
}

void DibHeader::Write(CByteWriter& out) const
{
    out.U32(size), out.U32(width), out.U32(height);
    out.U16(planes), out.U16(bits);
    out.U32(compression), out.U32(imageSize);
    out.U32(xPerMetre), out.U32(yPerMetre);
    out.U32(colors), out.U32(0);
}

void ReadDibPalette(CByteReader& in, const DibHeader& header, CRasterImage& image)
{
    const int entryBytes = header.size == DibHeader::coreSize ? 3 : 4;
    const qint64 stored = header.colors ? header.colors : image.GetNumColors();
    const int used = std::min<qint64>(stored, image.GetNumColors());
    uchar entry[4];
    for (int i = 0; i < used && in.Read(entry, entryBytes); ++i) image.SetPaletteColor(i, FromBgr(entry));
    if (image.IsIndexed()) in.Skip((stored - used) * entryBytes);
}

static QRgb ColorOf(quint16 pixel, const DibHeader& header)
{
    // The bits of a mask become the high bits of a byte.
    const auto channel = [pixel](quint16 mask) { return (pixel & mask) << std::countl_zero(mask) >> 8; };
    return qRgb(channel(header.masks[0]), channel(header.masks[1]), channel(header.masks[2]));
}

void ReadDibRows(CByteReader& in, const DibHeader& header, CRasterImage& image)
{
    const bool isAsStored = header.bits == image.GetBpp();
    std::vector<uchar> stored(isAsStored ? 0 : header.RowBytes());
    for (int i = 0; i < image.GetHeight(); ++i) {
        const int y = header.height < 0 ? image.GetHeight() - 1 - i : i;
        uchar *row = image.GetBits(y), *alpha = image.AlphaGetPointer(0, y);
        in.ReadSome(isAsStored ? row : stored.data(), header.RowBytes());
        if (header.bits == 16)
            for (qint64 x = 0; x < header.width; ++x)
                ToBgr(ColorOf(stored[2 * x] | stored[2 * x + 1] << 8, header), row + 3 * x);
        if (header.bits == 32)
            for (qint64 x = 0; x < header.width; ++x) {
                memcpy(row + 3 * x, &stored[4 * x], 3);
                if (alpha) alpha[x] = stored[4 * x + 3];
            }
    }
}

void WriteDibPalette(const CRasterImage& image, CByteWriter& out)
{
    for (const QRgb color : image.GetPalette()) out.U32(color & RGB_MASK);
}
