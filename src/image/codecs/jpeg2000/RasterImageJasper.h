#pragma once
#include "image/codecs/ImageCodec.h"

/// JPEG-2000 and the three plain formats that travel with it: JP2, JPC, PGX, PNM and Sun raster. Any of them is read,
/// whatever the type; the type chooses what is written, from a grey picture or one of 24 bits.
/// Components that do not make a colour picture together are its frames.
class CRasterImageJasper : public CImageCodec {
public:
    explicit CRasterImageJasper(ImageType written) : written(written) {}

    QSize ReadSize(CByteReader& in) override;
    bool Decode(CByteReader& in, CRasterImage& image) override;
    bool Encode(const CRasterImage& image, CByteWriter& out) override;

private:
    ImageType written;
};
