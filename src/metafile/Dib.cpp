#include "metafile/Dib.h"
#include <bit>

namespace metafile {

enum Compression { Plain, Runs8, Runs4, BitFields };
static constexpr qint64 mostPixels = 64'000'000;
static constexpr QRgb opaque = 0xFF000000;

CDib::CDib(CFields packed)
{
    ReadHeader(packed);
    SetRows(packed);
}

CDib::CDib(CFields header, CFields rows)
{
    ReadHeader(header);
    SetRows(rows);
}

void CDib::ReadHeader(CFields& fields)
{
    const qint64 size = fields.UInt32();
    const bool old = size == 12;
    width = old ? fields.UInt16() : fields.Int32();
    const int signedHeight = old ? fields.UInt16() : std::max(fields.Int32(), -INT_MAX);
    height = std::abs(signedHeight);
    topDown = signedHeight < 0;
    fields.Skip(2);
    bits = fields.UInt16();

    qint64 colors = 0;
    if (!old) {
        compression = fields.UInt32();
        fields.Skip(12);
        colors = fields.UInt32();
        fields.Skip(4);
        CFields rest(fields.Bytes(size == 40 && compression == BitFields ? 12 : size - 40));
        if (bits == 16) masks = {0x7C00, 0x3E0, 0x1F};
        if (compression == BitFields) masks = {rest.UInt32(), rest.UInt32(), rest.UInt32()};
    }
    if (colors == 0 && bits <= 8) colors = 1 << bits;
    CFields entries(fields.Bytes(colors * (old ? 3 : 4)));
    for (QRgb& color : palette) {
        color = entries.UInt16();
        color |= entries.Byte() << 16;
        if (!old) entries.Skip(1);
    }
    if (!fields.IsWhole()) width = 0;
}

void CDib::SetRows(CFields fields)
{
    rows = fields.Bytes(fields.GetLeft());
    const bool runs = (compression == Runs8 && bits == 8) || (compression == Runs4 && bits == 4);
    const bool plain = (compression == Plain || compression == BitFields) && QList{1, 4, 8, 16, 24, 32}.contains(bits);
    const bool sized = width > 0 && GetPixelCount() <= mostPixels;
    // Two bytes make a run of 255 pixels at most.
    if (sized && (runs ? GetPixelCount() <= rows.size() * 128 : plain && GetRowBytes() * height <= rows.size())) return;
    width = height = 0;
}

QRgb* CDib::Row(QImage& image, int stored) const
{
    return reinterpret_cast<QRgb*>(image.scanLine(topDown ? stored : height - 1 - stored));
}

static int Channel(quint32 pixel, quint32 mask) { return mask ? quint64(pixel & mask) * 255 / mask : 0; }

QRgb CDib::ColorAt(const uchar* row, qint64 x) const
{
    const uchar* at = row + x * bits / 8;
    if (bits <= 8) return palette[*at >> (8 - bits - x * bits % 8) & ((1 << bits) - 1)];
    if (bits == 24) return qRgb(at[2], at[1], at[0]);
    const quint32 pixel = bits == 16 ? qFromLittleEndian<quint16>(at) : qFromLittleEndian<quint32>(at);
    return qRgb(Channel(pixel, masks[0]), Channel(pixel, masks[1]), Channel(pixel, masks[2]));
}

void CDib::DecodeRuns(QImage& image) const
{
    enum { EndOfRow, EndOfPicture, Jump };
    image.fill(Qt::transparent); // what the runs leave out
    CFields codes(rows);
    qint64 x = 0;
    for (int y = 0; y < height && codes.GetLeft() >= 2;) {
        const int repeats = codes.Byte();
        const QByteArrayView value = codes.Bytes(1);
        const int code = uchar(value[0]);
        if (repeats || code > Jump) {
            const int count = repeats ? repeats : code;
            const QByteArrayView pixels = repeats ? value : codes.Bytes((count * bits + 15) / 16 * 2);
            if (pixels.isEmpty()) return;
            for (int i = 0; i < count && x < width; ++i)
                Row(image, y)[x++] =
                    opaque | ColorAt(reinterpret_cast<const uchar*>(pixels.data()), repeats ? i % (8 / bits) : i);
        } else if (code == EndOfPicture) {
            return;
        } else {
            x = code == Jump ? x + codes.Byte() : 0;
            y += code == Jump ? codes.Byte() : 1;
        }
    }
}

QImage CDib::Decode(bool withAlpha) const
{
    QImage image(width, height, QImage::Format_ARGB32_Premultiplied);
    if (image.isNull()) return {};
    if (compression == Runs8 || compression == Runs4) {
        DecodeRuns(image);
        return image;
    }
    for (int y = 0; y < height; ++y) {
        const auto* stored = reinterpret_cast<const uchar*>(rows.data()) + y * GetRowBytes();
        QRgb* row = Row(image, y);
        for (int x = 0; x < width; ++x) {
            const QRgb color = ColorAt(stored, x);
            const int alpha = withAlpha && bits == 32 ? stored[4 * x + 3] : 255;
            row[x] = qRgba(qMin(qRed(color), alpha), qMin(qGreen(color), alpha), qMin(qBlue(color), alpha), alpha);
        }
    }
    return image;
}

}
