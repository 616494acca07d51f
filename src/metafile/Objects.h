#pragma once
#include "metafile/Fields.h"
#include <QBrush>
#include <QFont>
#include <QPainterPath>
#include <QPen>
#include <variant>

/// What a file creates, keeps under a number and selects to draw with. Both formats describe them with the same codes.
namespace metafile {

struct Pen {
    QPen look{Qt::black, 1, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin};
    double width = 0;     // in the units of the records; never drawn thinner than a pixel
    QList<double> dashes; // a pattern of the file's own, in the same units
};

struct Font {
    QFont face{"Arial"};
    double height = 0; // below 0 that of the letters, above 0 that of the line
    double width = 0;  // of an average letter; 0 for the natural one
    double angle = 0;  // degrees, anticlockwise
    bool underline = false, strikeOut = false;
    int charset = 0;
};

using Region = QPainterPath;                                            // of boxes
using Object = std::variant<std::monostate, Pen, QBrush, Font, Region>; // the first only takes up a number

template <class T> T As(const Object& object) // an empty one for an object of another kind
{
    const T* value = std::get_if<T>(&object);
    return value ? *value : T();
}

Pen MakePen(quint32 style, double width, const QColor& color);
QBrush MakeBrush(int style, const QColor& color, int hatch);
Object StockObject(quint32 number);

enum class Format { Wmf, Emf }; // numbers of 16 bits and texts of bytes, or 32 bits and UTF-16
Font ReadFont(CFields& fields, Format format);
QString DecodeBytes(QByteArrayView text, int charset);
QString DecodeUtf16(QByteArrayView text);

}
