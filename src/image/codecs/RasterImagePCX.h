#pragma once
#include "image/codecs/ImageCodec.h"

/// PCX pictures: one plane of 1 to 8 bits, up to four of one bit, or planes of red, green, blue and alpha.
class CRasterImagePCX : public CImageCodec {
public:
    QSize ReadSize(CByteReader& in) override;
    bool Decode(CByteReader& in, CRasterImage& image) override;
    bool Encode(const CRasterImage& image, CByteWriter& out) override;

private:
    struct Header;
    bool ReadHeader(CByteReader& in, Header& header);
    bool ReadPixels(CByteReader& in, const Header& header, CRasterImage& image);
};
