#include "image/codecs/RasterImageWMF.h"
#include "metafile/Metafile.h"
#include <QPainter>

static const qint64 screenDpi = 96, finestDpi = 2540, longestSide = 4000;

// The checksum of the placeable header, and the length that the next one announces.
static bool IsSoundWmf(CByteReader& in)
{
    quint16 checksum = 0;
    for (int word = 0; word < 11; ++word) checksum ^= in.U16();
    in.Skip(6);
    const qint64 words = in.U32();
    return checksum == 0 && 2 * words <= in.Size();
}

static QSize Limited(qint64 width, qint64 height)
{
    if (width > longestSide) height = std::max(height * longestSide / width, 1LL), width = longestSide;
    if (height > longestSide) width = std::max(width * longestSide / height, 1LL), height = longestSide;
    return QSize(width, height);
}

bool CRasterImageWMF::ReadHeader(CByteReader& in, QSize& size)
{
    const auto header = CMetafile::Read(in.Peek(CMetafile::headerSize));
    if (!header) return Fail("corrupted WMF");
    size = header->GetSize();
    if (header->GetKind() == CMetafile::Wmf) {
        const int dpi = header->GetXDPI();
        if (dpi < 1 || dpi > finestDpi || !IsSoundWmf(in)) return Fail("corrupted WMF");
        size = QSize(size.width() * screenDpi / dpi, size.height() * screenDpi / dpi);
    }
    if (size.isEmpty()) return Fail("empty WMF");
    if (!wanted.isEmpty()) size = wanted;
    size = Limited(size.width(), size.height());
    return true;
}

QSize CRasterImageWMF::ReadSize(CByteReader& in)
{
    QSize size;
    return ReadHeader(in, size) ? size : QSize();
}

bool CRasterImageWMF::Decode(CByteReader& in, CRasterImage& image)
{
    QSize size;
    if (!ReadHeader(in, size) || !image.Create(size.width(), size.height(), 24, ImageType::Wmf)) return false;
    in.Seek(0);
    const auto metafile = CMetafile::Read(in.Bytes(in.Size()));
    QImage sheet(size, QImage::Format_RGB32);
    sheet.fill(Qt::white);
    QPainter painter(&sheet);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    if (!metafile || !painter.isActive() || !metafile->Play(painter, sheet.rect())) return Fail("corrupted WMF");

    for (int row = 0; row < size.height(); ++row) {
        const auto* const drawn = reinterpret_cast<const QRgb*>(sheet.constScanLine(row));
        uchar* const line = image.GetLine(row);
        for (int x = 0; x < size.width(); ++x) ToBgr(drawn[x], line + 3 * x);
    }
    return true;
}

bool CRasterImageWMF::Encode(const CRasterImage&, CByteWriter&) { return Fail("Save WMF not supported"); }
