#pragma once
#include <QColor>
#include <QPolygonF>
#include <QtEndian>

namespace metafile {

/// The little-endian fields of a record, one after the other. Past the end, numbers are 0 and lists are empty.
class CFields {
public:
    CFields() = default;
    explicit CFields(QByteArrayView bytes) : bytes(bytes) {}

    bool IsWhole() const { return whole; } // nothing was asked for that is not there
    qint64 GetLeft() const { return bytes.size() - position; }
    CFields From(qint64 offset) const // counted from the first field
    {
        return offset >= 0 && offset <= bytes.size() ? CFields(bytes.sliced(offset)) : CFields();
    }

    QByteArrayView Bytes(qint64 count)
    {
        if (count >= 0 && count <= GetLeft()) return bytes.sliced(std::exchange(position, position + count), count);
        position = bytes.size();
        whole = false;
        return {};
    }
    void Skip(qint64 count) { Bytes(count); }

    int Byte() { return Number<quint8>(); }
    int Int16() { return Number<qint16>(); }
    int UInt16() { return Number<quint16>(); }
    int Int32() { return Number<qint32>(); }
    quint32 UInt32() { return Number<quint32>(); }
    double Float() { return Number<float>(); }

    // Braces, because they alone read their arguments in order. Doubles, because no sum of them overflows.
    QPointF Point16() { return {double(Int16()), double(Int16())}; }
    QPointF Point32() { return {double(Int32()), double(Int32())}; }
    QSizeF Size32() { return {double(Int32()), double(Int32())}; }
    QRectF Rect16() { return {Point16(), Point16()}; }
    QRectF Rect32() { return {Point32(), Point32()}; }
    QColor Color()
    {
        const quint32 value = UInt32();
        return QColor(value & 255, value >> 8 & 255, value >> 16 & 255);
    }

    enum PointSize { Short = 4, Long = 8 };
    QPolygonF Points(qint64 count, PointSize size)
    {
        CFields list(Bytes(count * size));
        QPolygonF points(list.GetLeft() / size);
        for (QPointF& point : points) point = size == Short ? list.Point16() : list.Point32();
        return points;
    }

private:
    template <class T> T Number()
    {
        const QByteArrayView field = Bytes(sizeof(T));
        return field.isEmpty() ? 0 : qFromLittleEndian<T>(field.data());
    }

    QByteArrayView bytes;
    qint64 position = 0;
    bool whole = true;
};

}
