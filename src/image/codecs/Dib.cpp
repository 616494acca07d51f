#include "image/codecs/Dib.h"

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

void WriteDibPalette(const CRasterImage& image, CByteWriter& out)
{
    for (const QRgb color : image.GetPalette()) out.U32(color & RGB_MASK);
}
