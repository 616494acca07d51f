#pragma once
#include "metafile/Fields.h"
#include <QImage>

namespace metafile {

/// A bitmap inside a record: 1 to 32 bits a pixel, plain, with bit fields or run-length coded.
class CDib {
public:
    explicit CDib(CFields packed); // header, palette and rows follow each other
    CDib(CFields header, CFields rows);

    qint64 GetPixelCount() const { return qint64(width) * height; } // 0 when the bytes cannot fill it
    bool IsTopDown() const { return topDown; }
    QImage Decode(bool withAlpha = false) const; // 32 bits, premultiplied; null when it has no pixels

private:
    void ReadHeader(CFields& fields);
    void SetRows(CFields fields);
    qint64 GetRowBytes() const { return (qint64(width) * bits + 31) / 32 * 4; }
    QRgb* Row(QImage& image, int stored) const;
    QRgb ColorAt(const uchar* row, qint64 x) const;
    void DecodeRuns(QImage& image) const;

    int width = 0, height = 0, bits = 0;
    quint32 compression = 0;
    bool topDown = false;
    std::array<quint32, 3> masks = {0xFF0000, 0xFF00, 0xFF};
    std::array<QRgb, 256> palette = {};
    QByteArrayView rows;
};

}
