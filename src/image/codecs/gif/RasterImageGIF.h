#pragma once
#include "image/codecs/ImageCodec.h"

/// Frame n is the screen as a viewer shows it after frames 0 to n. A picture of 24 bits is written as a mosaic of tiles
/// that have a palette each, and such a file is read as one picture. The codec option is a GifCompression.
class CRasterImageGIF : public CImageCodec {
public:
    enum Kind { Film, Pages }; // of pages, each behind the first stands alone and is as large as itself
    explicit CRasterImageGIF(Kind kind = Film) : kind(kind) {}

    QSize ReadSize(CByteReader& in) override;
    FrameInfo ReadFrame(CByteReader& in, int frame); // goes through the whole file
    bool Decode(CByteReader& in, CRasterImage& image) override;
    bool Encode(const CRasterImage& image, CByteWriter& out) override;

    QByteArray comment; // read, and written
    int loops = 0;      // read

private:
    struct Contents;
    Contents ReadContents(CByteReader& in);
    bool StandsAlone(const Contents& contents, int frame) const;

    Kind kind;
};
