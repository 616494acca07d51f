#include "metafile/Objects.h"
#include <map>
#include <QStringDecoder>

namespace metafile {

template <class T, size_t count> static T Choose(const T (&choices)[count], quint32 code)
{
    return choices[code < count ? code : 0];
}

Pen MakePen(quint32 style, double width, const QColor& color)
{
    static constexpr Qt::PenStyle lines[] = {
        Qt::SolidLine, Qt::DashLine, Qt::DotLine, Qt::DashDotLine, Qt::DashDotDotLine, Qt::NoPen};
    static constexpr Qt::PenCapStyle caps[] = {Qt::RoundCap, Qt::SquareCap, Qt::FlatCap};
    static constexpr Qt::PenJoinStyle joins[] = {Qt::RoundJoin, Qt::BevelJoin, Qt::SvgMiterJoin};
    const QPen look(
        color, 1, Choose(lines, style & 15), Choose(caps, style >> 8 & 15), Choose(joins, style >> 12 & 15));
    return {look, std::abs(width), {}};
}

QBrush MakeBrush(int style, const QColor& color, int hatch)
{
    enum { Hollow = 1, Hatched };
    static constexpr Qt::BrushStyle hatches[] = {
        Qt::HorPattern, Qt::VerPattern, Qt::FDiagPattern, Qt::BDiagPattern, Qt::CrossPattern, Qt::DiagCrossPattern};
    if (style == Hollow) return Qt::NoBrush;
    return QBrush(color, style == Hatched ? Choose(hatches, hatch) : Qt::SolidPattern);
}

Object StockObject(quint32 number)
{
    switch (number) {
    case 0: return QBrush(Qt::white);
    case 1: return QBrush(QColor(192, 192, 192));
    case 2: return QBrush(QColor(128, 128, 128));
    case 3: return QBrush(QColor(64, 64, 64));
    case 4: return QBrush(Qt::black);
    case 5: return QBrush(Qt::NoBrush);
    case 6: return MakePen(0, 0, Qt::white);
    case 7: return MakePen(0, 0, Qt::black);
    case 8: return MakePen(5, 0, Qt::black);
    case 10:
    case 11:
    case 16: return Font{.face = QFont("Courier New")};
    case 12:
    case 13:
    case 14:
    case 17: return Font();
    default: return {};
    }
}

Font ReadFont(CFields& fields, Format format)
{
    const auto number = [&] { return format == Format::Wmf ? fields.Int16() : fields.Int32(); };
    Font font;
    font.height = number();
    font.width = std::abs(double(number()));
    font.angle = number() % 3600 / 10.0;
    number(); // the angle of each letter, which follows that of the line
    font.face.setBold(number() >= 600);
    font.face.setItalic(fields.Byte());
    font.underline = fields.Byte();
    font.strikeOut = fields.Byte();
    font.charset = fields.Byte();
    fields.Skip(3);
    static constexpr QFont::StyleHint families[] = {QFont::SansSerif, QFont::Serif, QFont::SansSerif, QFont::Monospace};
    font.face.setStyleHint(Choose(families, fields.Byte() >> 4));

    const QByteArrayView name = fields.Bytes(std::min<qint64>(fields.GetLeft(), format == Format::Wmf ? 32 : 64));
    const QString family = (format == Format::Wmf ? DecodeBytes(name, 0) : DecodeUtf16(name)).section(QChar(0), 0, 0);
    if (!family.isEmpty()) font.face.setFamilies({family});
    return font;
}

QString DecodeBytes(QByteArrayView text, int charset)
{
    static const std::map<int, const char*> pages = {{161, "windows-1253"},
        {162, "windows-1254"},
        {186, "windows-1257"},
        {204, "windows-1251"},
        {238, "windows-1250"}};
    const auto page = pages.find(charset);
    QStringDecoder decoder(page == pages.end() ? "windows-1252" : page->second);
    return decoder.isValid() ? QString(decoder(text)) : QString::fromLatin1(text);
}

QString DecodeUtf16(QByteArrayView text)
{
    QString result(text.size() / 2, Qt::Uninitialized);
    CFields units(text);
    for (QChar& unit : result) unit = QChar(units.UInt16());
    return result;
}

}
