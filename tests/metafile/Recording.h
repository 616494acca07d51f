#pragma once
#include "metafile/Metafile.h"
#include <bit>
#include <QImage>
#include <QPainter>

/// Metafiles put together by hand. A record is its type, then its fields: 16 bits each in a WMF, 32 in an EMF.
using Record = QList<qint64>;
using Records = QList<Record>;

inline QByteArray Packed(const Record& fields, int size)
{
    QByteArray bytes;
    for (const qint64 field : fields)
        for (int i = 0; i < size; ++i) bytes += char(field >> 8 * i);
    return bytes;
}

inline QByteArray Wmf(QSize size, const Records& records)
{
    QByteArray file = Packed({0xCDD7, 0x9AC6, 0, 0, 0, size.width(), size.height(), 96, 0, 0, 0}, 2);
    file += Packed({1, 9, 0x300, 0, 0, 0, 0, 0, 0}, 2);
    for (const Record& record : records + Records{{0}}) file += Packed({record.size() + 2}, 4) + Packed(record, 2);
    return file;
}

// Its device has 10 pixels a millimetre.
inline QByteArray Emf(QSize size, const Records& records)
{
    const int width = size.width(), height = size.height();
    const Record header = {1,
        0,
        0,
        width,
        height,
        0,
        0,
        10 * width,
        10 * height,
        0x464D4520,
        0x10000,
        0,
        0,
        0,
        0,
        0,
        0,
        1000,
        500,
        100,
        50};
    QByteArray file;
    for (const Record& record : Records{header} + records + Records{{14, 0, 0, 20}})
        file += Packed({record[0], 4 * record.size() + 4}, 4) + Packed(record.mid(1), 4);
    return file;
}

inline qint64 Float(float value) { return std::bit_cast<quint32>(value); }

struct Played {
    QImage picture;
    bool whole = false;
};

inline Played Play(const QByteArray& file, QSize size, bool antialiased = false)
{
    Played played{QImage(size, QImage::Format_RGB32)};
    played.picture.fill(Qt::white);
    if (const auto metafile = CMetafile::Read(file)) {
        QPainter painter(&played.picture);
        painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform, antialiased);
        played.whole = metafile->Play(painter, played.picture.rect());
    }
    return played;
}
