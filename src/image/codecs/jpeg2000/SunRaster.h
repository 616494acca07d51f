#pragma once
#include "image/codecs/ImageCodec.h"

/// Sun raster files of 1, 8, 24 and 32 bits, plain or run-length coded. They are written plain.
class CSunRaster : public CImageCodec {
public:
    QSize ReadSize(CByteReader& in) override;
    bool Decode(CByteReader& in, CRasterImage& image) override;
    bool Encode(const CRasterImage& image, CByteWriter& out) override;

private:
    struct Header;
    bool ReadHeader(CByteReader& in, Header& header);
};
