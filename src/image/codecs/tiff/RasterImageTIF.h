#pragma once
#include "image/codecs/ImageCodec.h"

/// Each page is a frame, turned as its orientation says. The codec option is the number of a compression: that of the
/// file that was read, or 0 for fax, LZW or JPEG as suits the picture.
class CRasterImageTIF : public CImageCodec {
public:
    QSize ReadSize(CByteReader& in) override { return ReadFrame(in, 0).size; }
    FrameInfo ReadFrame(CByteReader& in, int frame);
    bool Decode(CByteReader& in, CRasterImage& image) override;
    bool Encode(const CRasterImage& image, CByteWriter& out) override { return Encode(image, out, false); }
    bool Encode(const CRasterImage& image, CByteWriter& out, bool append); // more pages are to follow

private:
    int pages = 0;
};
