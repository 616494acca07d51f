#pragma once
#include "image/codecs/ImageCodec.h"
#include "image/codecs/jpeg/ExifReader.h"

/// A cut file is read as far as it goes. A photograph is not turned as its EXIF data would have it; the object that
/// read it writes that data again.
class CRasterImageJPG : public CImageCodec {
public:
    enum Option : quint32 { // the bits of the codec option
        EncodeBaseline = 0x01,
        EncodeArithmetic = 0x02,
        EncodeGray = 0x04,
        EncodeOptimized = 0x08,
        EncodeProgressive = 0x10,
        EncodeSmoothed = 0x40,
        DecodeGray = 0x80,
        DecodeQuantized = 0x100, // to as many colours as the picture's quality says
        DecodeDithered = 0x200,
        DecodeOnePass = 0x400,
        DecodeNoFancyUpsampling = 0x800
    };
    int smoothing = 0, dither = 0; // for those options, as the library counts

    QSize ReadSize(CByteReader& in) override;
    bool Decode(CByteReader& in, CRasterImage& image) override;
    bool Encode(const CRasterImage& image, CByteWriter& out) override;

private:
    CExifReader exif;
};
