#pragma once
#include "image/codecs/ImageCodec.h"

/// JPEG-2000 files and bare code streams, over OpenJPEG. A quality of 100 loses nothing; below that, it is the size of
/// the file in percent of the plain pixels.
class CJpeg2000 : public CImageCodec {
public:
    explicit CJpeg2000(ImageType type) : type(type) {} // Jp2 or Jpc

    QSize ReadSize(CByteReader& in) override;
    bool Decode(CByteReader& in, CRasterImage& image) override;
    bool Encode(const CRasterImage& image, CByteWriter& out) override;

private:
    ImageType type;
};
