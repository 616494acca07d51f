#pragma once
#include "image/codecs/ImageCodec.h"

/// Targa pictures of 8 to 32 bits, plain or run-length coded. They are written plain, from 8 or 24 bits.
class CRasterImageTGA : public CImageCodec {
public:
    QSize ReadSize(CByteReader& in) override;
    bool Decode(CByteReader& in, CRasterImage& image) override;
    bool Encode(const CRasterImage& image, CByteWriter& out) override;

private:
    struct Header;
    bool ReadHeader(CByteReader& in, Header& header);
};
