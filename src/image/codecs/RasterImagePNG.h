#pragma once
#include "image/codecs/ImageCodec.h"

/// Every kind of PNG, with its transparency; samples of 16 bits keep their high byte.
class CRasterImagePNG : public CImageCodec {
public:
    static constexpr quint32 Interlaced = 1; // the codec option

    QSize ReadSize(CByteReader& in) override;
    bool Decode(CByteReader& in, CRasterImage& image) override;
    bool Encode(const CRasterImage& image, CByteWriter& out) override;
};
