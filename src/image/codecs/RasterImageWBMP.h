#pragma once
#include "image/codecs/ImageCodec.h"

/// The black and white pictures of early mobile phones. They are written up to 255 pixels a side.
class CRasterImageWBMP : public CImageCodec {
public:
    QSize ReadSize(CByteReader& in) override;
    bool Decode(CByteReader& in, CRasterImage& image) override;
    bool Encode(const CRasterImage& image, CByteWriter& out) override;

private:
    bool ReadHeader(CByteReader& in, QSize& size);
};
