#pragma once
#include "image/codecs/ImageCodec.h"

/// Bitmaps of 1 to 32 bits, plain or run-length coded, with or without their file header. The fourth byte of a pixel is
/// an alpha only where the header says so. They are written plain.
class CRasterImageBMP : public CImageCodec {
public:
    QSize ReadSize(CByteReader& in) override;
    bool Decode(CByteReader& in, CRasterImage& image) override;
    bool Encode(const CRasterImage& image, CByteWriter& out) override;

private:
    struct Header;
    bool ReadHeader(CByteReader& in, Header& header);
};
