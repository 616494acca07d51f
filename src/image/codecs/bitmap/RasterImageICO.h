#pragma once
#include "image/codecs/ImageCodec.h"

/// Icons and cursors below 256 pixels. Each entry of a file is a frame; its mask becomes transparency.
class CRasterImageICO : public CImageCodec {
public:
    QSize ReadSize(CByteReader& in) override;
    bool Decode(CByteReader& in, CRasterImage& image) override;
    bool Encode(const CRasterImage& image, CByteWriter& out) override;
};
