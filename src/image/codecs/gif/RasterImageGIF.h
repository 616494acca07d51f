#pragma once
#include "image/codecs/ImageCodec.h"

/// Frame n is the screen as a viewer shows it after frames 0 to n. A picture of 24 bits is written as a mosaic of tiles
/// that have a palette each, and such a file is read as one picture. The codec option is a GifCompression.
class CRasterImageGIF : public CImageCodec {
public:
    QSize ReadSize(CByteReader& in) override;
    bool Decode(CByteReader& in, CRasterImage& image) override;
    bool Encode(const CRasterImage& image, CByteWriter& out) override;

    QByteArray comment; // read, and written
    int loops = 0;      // read

private:
    struct Contents;
    Contents ReadContents(CByteReader& in);
};
