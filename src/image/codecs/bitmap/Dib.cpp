#include "image/codecs/bitmap/Dib.h"
#include <bit>
#include <QtEndian>

DibHeader DibHeader::Read(CByteReader& in)
{
    DibHeader header{in.U32()};
    if (header.size == coreSize) {
        header = {coreSize, in.U16(), in.U16(), in.U16(), in.U16()};
    } else {
        header = {
            header.size, in.I32(), in.I32(), in.U16(), in.U16(), in.U32(), in.U32(), in.I32(), in.I32(), in.U32()};
        in.Skip(4); // how many colours are important
    }
    if (header.bits == 16) header.masks = {0x7C00, 0x03E0, 0x001F};
    if (header.bits == 32) header.masks = {0xFF0000, 0x00FF00, 0x0000FF, 0xFF000000};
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

// The bits of a mask become the high bits of a byte.
static int Channel(quint32 pixel, quint32 mask) { return quint64(pixel & mask) << std::countl_zero(mask) >> 24; }

void ReadDibRows(CByteReader& in, const DibHeader& header, CRasterImage& image)
{
    const bool isAsStored = header.bits == image.GetBpp();
    const auto [red, green, blue, opacity] = header.masks;
    const int opaque = std::max(Channel(~0u, opacity), 1);
    std::vector<uchar> stored(isAsStored ? 0 : header.RowBytes());
    for (int i = 0; i < image.GetHeight(); ++i) {
        const int y = header.height < 0 ? image.GetHeight() - 1 - i : i;
        uchar *row = image.GetBits(y), *alpha = image.AlphaGetPointer(0, y);
        in.ReadSome(isAsStored ? row : stored.data(), header.RowBytes());
        for (qint64 x = 0; !isAsStored && x < header.width; ++x) {
            const quint32 pixel = header.bits == 16 ? qFromLittleEndian<quint16>(&stored[2 * x])
                                                    : qFromLittleEndian<quint32>(&stored[4 * x]);
            ToBgr(qRgb(Channel(pixel, red), Channel(pixel, green), Channel(pixel, blue)), row + 3 * x);
            if (alpha) alpha[x] = Channel(pixel, opacity) * 255 / opaque;
        }
    }
}

void WriteDibPalette(const CRasterImage& image, CByteWriter& out)
{
    for (const QRgb color : image.GetPalette()) out.U32(color & RGB_MASK);
}
