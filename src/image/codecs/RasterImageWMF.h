#pragma once
#include "image/codecs/ImageCodec.h"

/// Metafiles, WMF and EMF, drawn on white at 96 dpi and 4000 pixels a side at most. They are never written.
class CRasterImageWMF : public CImageCodec {
public:
    explicit CRasterImageWMF(QSize wanted = {}) : wanted(wanted) {} // in place of the size that the file tells

    QSize ReadSize(CByteReader& in) override;
    bool Decode(CByteReader& in, CRasterImage& image) override;
    bool Encode(const CRasterImage& image, CByteWriter& out) override;

private:
    bool ReadHeader(CByteReader& in, QSize& size);

    QSize wanted;
};
