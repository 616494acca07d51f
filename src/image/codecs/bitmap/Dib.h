#pragma once
#include "image/codecs/ImageCodec.h"

/// What bitmaps and icons share: a header, a palette, and rows from the bottom up.
struct DibHeader {
    enum Compression : quint32 { None, Rle8, Rle4, BitFields };
    static constexpr quint32 coreSize = 12, usualSize = 40, longestSize = 124;

    quint32 size = usualSize;
    qint64 width = 0, height = 0; // a negative height: the top row comes first
    int planes = 1, bits = 0;
    quint32 compression = None, imageSize = 0;
    qint32 xPerMetre = 0, yPerMetre = 0;
    quint32 colors = 0;
    std::array<quint32, 4> masks{}; // of red, green, blue and alpha in 16 or 32 bits

    static DibHeader Read(CByteReader& in); // with the usual masks; a longer one is left after its usual fields
    void Write(CByteWriter& out) const;

    bool HasKnownDepth() const { return bits == 1 || bits == 4 || bits == 8 || bits == 16 || bits == 24 || bits == 32; }
    qint64 RowBytes() const { return PaddedRowBytes(width, bits); }
};

void ReadDibPalette(CByteReader& in, const DibHeader& header, CRasterImage& image);
void ReadDibRows(CByteReader& in, const DibHeader& header, CRasterImage& image); // and the alpha plane, if it has one
void WriteDibPalette(const CRasterImage& image, CByteWriter& out);
