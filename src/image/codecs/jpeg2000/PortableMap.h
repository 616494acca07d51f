#pragma once
#include "image/codecs/ImageCodec.h"

/// Plain samples after a header in text: PNM (P1 to P6; written as P5 or P6) and PGX, which is grey.
class CPortableMap : public CImageCodec {
public:
    explicit CPortableMap(ImageType type) : type(type) {} // Pnm or Pgx

    QSize ReadSize(CByteReader& in) override;
    bool Decode(CByteReader& in, CRasterImage& image) override;
    bool Encode(const CRasterImage& image, CByteWriter& out) override;

private:
    struct Header;
    bool ReadHeader(CByteReader& in, Header& header);

    ImageType type;
};
