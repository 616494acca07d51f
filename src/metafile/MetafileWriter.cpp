#include "metafile/MetafileWriter.h"
#include <QBuffer>
#include <QImage>
#include <QStringConverter>
#include <QtEndian>

namespace metafile {

struct RecordCode {
    int wmf, emf;
};

/// The fields of a record, one after the other. A number has 16 bits in a WMF and 32 in an EMF.
class CRecord {
public:
    explicit CRecord(bool isWmf) : isWmf(isWmf) {}

    CRecord& Int16(int value) { return Append(quint16(value)); }
    CRecord& Int32(qint64 value) { return Append(quint32(value)); }
    CRecord& Number(qint64 value) { return isWmf ? Int16(int(value)) : Int32(value); }
    CRecord& Point(QPoint point) { return Number(point.x()).Number(point.y()); }
    CRecord& Size(QSize size) { return Number(size.width()).Number(size.height()); }
    CRecord& Color(const QColor& color) { return Int32(color.red() | color.green() << 8 | color.blue() << 16); }
    CRecord& Bounds(const QRect& rect) { return isWmf ? *this : Point(rect.topLeft()).Point(rect.bottomRight()); }

    /// Most records of a WMF hold their arguments last first.
    CRecord& Arguments(std::vector<int> values)
    {
        if (isWmf) std::ranges::reverse(values);
        for (const int value : values) Number(value);
        return *this;
    }

    CRecord& Points(const QPolygon& points)
    {
        for (const QPoint point : points) Point(point);
        return *this;
    }

    CRecord& Bytes(QByteArrayView more) // and zeros up to the next number
    {
        bytes += more;
        return Zeros(-more.size() & (isWmf ? 1 : 3));
    }

    CRecord& Zeros(qsizetype count)
    {
        bytes.append(count, '\0');
        return *this;
    }

    QByteArray bytes;

private:
    template <class T> CRecord& Append(T value)
    {
        value = qToLittleEndian(value);
        bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
        return *this;
    }

    bool isWmf;
};

}

using namespace metafile;

namespace {

constexpr RecordCode end{0, 14}, setBkMode{0x0102, 18}, setPolyFillMode{0x0106, 19}, setTextAlign{0x012E, 22},
    setTextColor{0x0209, 24}, setWindowOrg{0x020B, 10}, setWindowExt{0x020C, 9}, intersectClipRect{0x0416, 30},
    setStretchMode{0x0107, 21}, selectObject{0x012D, 37}, deleteObject{0x01F0, 40}, createPen{0x02FA, 38},
    createBrush{0x02FC, 39}, createFont{0x02FB, 82}, rectangle{0x041B, 43}, polyline{0x0325, 4}, polyPolygon{0x0538, 8},
    extTextOut{0x0A32, 84}, stretchDib{0x0F43, 81};

constexpr int nullPen = 5, solidBrush = 0, hollowBrush = 1;
constexpr int mostWmfPoints = 32767;
constexpr int wmfHeaderSize = 18, emfHeaderSize = 108;

QPolygon Thinned(const QPolygon& points, qsizetype step)
{
    QPolygon kept;
    for (qsizetype k = 0; k < points.size(); k += step) kept << points[k];
    return kept;
}

/// A header and colours, then the rows.
std::pair<QByteArray, QByteArray> DibOf(const QImage& image)
{
    constexpr int fileHeaderSize = 14, placeOfOffset = 10;
    QBuffer file;
    if (!image.save(&file, "BMP")) throw std::bad_alloc();
    const qsizetype rows = qFromLittleEndian<quint32>(file.data().data() + placeOfOffset);
    return {file.data().mid(fileHeaderSize, rows - fileHeaderSize), file.data().mid(rows)};
}

}

CMetafileWriter::CMetafileWriter(CMetafile::Kind kind, QSize size, int unitsPerInch, QSize hundredthsOfMillimetres)
    : kind(kind), size(size), hundredths(hundredthsOfMillimetres), unitsPerInch(unitsPerInch)
{
    constexpr int transparent = 1, fromBaseline = 24, keepColors = 3;
    if (IsWmf()) {
        Add(setWindowOrg, NewRecord().Arguments({0, 0}));
        Add(setWindowExt, NewRecord().Arguments({size.width(), size.height()}));
    }
    Add(intersectClipRect, NewRecord().Arguments({0, 0, size.width(), size.height()}));
    Add(setBkMode, NewRecord().Int32(transparent));
    Add(setTextAlign, NewRecord().Int32(fromBaseline));
    Add(setStretchMode, NewRecord().Int32(keepColors));
    CoverPicture();
}

QRect CMetafileWriter::GetReach() const
{
    const QRect around = QRect(QPoint(), size).adjusted(-unitsPerInch, -unitsPerInch, unitsPerInch, unitsPerInch);
    return IsWmf() ? around & QRect(QPoint(-largestWmf, -largestWmf), QPoint(largestWmf - 1, largestWmf - 1)) : around;
}

// ---- Records and tools

CRecord CMetafileWriter::NewRecord() const { return CRecord(IsWmf()); }

void CMetafileWriter::Add(RecordCode code, const CRecord& record)
{
    const qsizetype length = record.bytes.size() + (IsWmf() ? 6 : 8);
    records +=
        IsWmf() ? NewRecord().Int32(length / 2).Int16(code.wmf).bytes : NewRecord().Int32(code.emf).Int32(length).bytes;
    records += record.bytes;
    longestRecord = std::max(longestRecord, length);
    ++recordCount;
}

// The player of a WMF gives a new tool the lowest free number. An EMF names it, and counts from 1.
void CMetafileWriter::Use(Tool& tool, int& selected, RecordCode create, const CRecord& definition)
{
    const auto naming = [&](int number) { return NewRecord().Number(IsWmf() ? number : number + 1); };
    int replaced = -1;
    if (definition.bytes != tool.definition) {
        const int number = int(std::find(numbersInUse.begin(), numbersInUse.end(), false) - numbersInUse.begin());
        if (number == std::ssize(numbersInUse)) numbersInUse.push_back(true);
        numbersInUse[number] = true;
        Add(create, IsWmf() ? definition : naming(number).Bytes(definition.bytes));
        replaced = std::exchange(tool, {definition.bytes, number}).number;
    }
    if (std::exchange(selected, tool.number) != tool.number) Add(selectObject, naming(tool.number));
    if (replaced < 0) return;
    Add(deleteObject, naming(replaced));
    numbersInUse[replaced] = false;
}

void CMetafileWriter::UsePen(Tool& tool, const Pen& wanted)
{
    const int width = std::min(wanted.width, IsWmf() ? largestWmf : INT_MAX);
    Use(tool, selectedPen, createPen, NewRecord().Number(wanted.style).Point({width, 0}).Color(wanted.color));
}

void CMetafileWriter::UseBrush(int style, const QColor& color)
{
    Use(brush, selectedBrush, createBrush, NewRecord().Number(style).Color(color).Number(0));
}

void CMetafileWriter::UseFont(const Font& wanted)
{
    constexpr int nameLength = 32, emfFontSize = 320;
    CRecord definition = NewRecord();
    definition.Number(-std::min(wanted.size, IsWmf() ? largestWmf : INT_MAX)).Number(0);
    definition.Number(wanted.angle).Number(wanted.angle).Number(wanted.bold ? 700 : 400);
    definition.Int32(wanted.italic | wanted.underline << 8 | wanted.strikeOut << 16 | wanted.charset << 24).Zeros(4);
    const QByteArray name = wanted.family.left(nameLength - 1).leftJustified(nameLength, '\0');
    if (IsWmf()) definition.Bytes(name);
    else {
        for (const quint8 letter : name) definition.Int16(letter);
        definition.Zeros(emfFontSize - definition.bytes.size());
    }
    Use(font, selectedFont, createFont, definition);
}

// ---- Drawing

// Some players take the extent of what is drawn for the picture's.
void CMetafileWriter::CoverPicture()
{
    UsePen(noPen, {Qt::black, 0, nullPen});
    UseBrush(hollowBrush, Qt::black);
    Add(rectangle, NewRecord().Arguments({0, 0, size.width(), size.height()}));
}

void CMetafileWriter::DrawLine(const QPolygon& points, const Pen& wanted)
{
    UsePen(pen, wanted);
    for (qsizetype from = 0; from + 1 < points.size(); from += mostWmfPoints - 1) {
        const QPolygon part = points.mid(from, mostWmfPoints);
        Add(polyline, NewRecord().Bounds(part.boundingRect()).Number(part.size()).Points(part));
    }
}

void CMetafileWriter::Fill(const QList<QPolygon>& outlines, Qt::FillRule rule, const QColor& color)
{
    CRecord counts = NewRecord(), points = NewRecord();
    qsizetype total = 0;
    QRect bounds;
    for (const QPolygon& whole : outlines) {
        const QPolygon outline = IsWmf() ? Thinned(whole, whole.size() / (mostWmfPoints + 1) + 1) : whole;
        counts.Number(outline.size());
        points.Points(outline);
        total += outline.size();
        bounds |= outline.boundingRect();
    }
    if (total == 0) return;

    UsePen(noPen, {Qt::black, 0, nullPen});
    UseBrush(solidBrush, color);
    if (const int mode = rule == Qt::WindingFill ? 2 : 1; std::exchange(fillMode, mode) != mode)
        Add(setPolyFillMode, NewRecord().Int32(mode));
    CRecord record = NewRecord().Bounds(bounds).Number(outlines.size());
    if (!IsWmf()) record.Int32(total);
    Add(polyPolygon, record.Bytes(counts.bytes).Bytes(points.bytes));
}

void CMetafileWriter::DrawText(
    QPoint start, QStringView text, const QList<int>& advances, const Font& wanted, const QColor& color)
{
    UseFont(wanted);
    if (std::exchange(textColor, color) != color) Add(setTextColor, NewRecord().Color(color));
    const QByteArray bytes = QStringEncoder(IsWmf() ? QStringEncoder::Latin1 : QStringEncoder::Utf16LE)(text);
    CRecord record = NewRecord();
    if (IsWmf()) record.Arguments({start.x(), start.y()}).Int16(int(text.size())).Int16(0);
    else {
        constexpr int compatibleMode = 1, placeOfText = 76;
        const auto scale = std::bit_cast<quint32>(2540.0f / float(unitsPerInch));
        record.Bounds(QRect(QPoint(), size)).Int32(compatibleMode).Int32(scale).Int32(scale);
        record.Point(start).Int32(text.size()).Int32(placeOfText).Int32(0).Bounds(QRect());
        record.Int32(placeOfText + (bytes.size() + 3) / 4 * 4);
    }
    record.Bytes(bytes);
    for (const int advance : advances) record.Number(IsWmf() ? std::min(advance, largestWmf) : advance);
    Add(extTextOut, record);
}

void CMetafileWriter::DrawImage(const QRect& target, const QImage& image, bool whiteIsClear)
{
    if (target.isEmpty() || image.isNull()) return;
    const quint32 operation = whiteIsClear ? 0x8800C6 : 0xCC0020;
    const auto [header, rows] = DibOf(image);
    CRecord record = NewRecord();
    if (IsWmf()) {
        if (std::max(image.width(), image.height()) > largestWmf)
            return DrawImage(target, image.scaled(image.size().boundedTo({largestWmf, largestWmf})), whiteIsClear);
        const QSize shown = target.size().boundedTo({largestWmf, largestWmf});
        record.Int32(operation).Int16(0).Arguments({0, 0, image.width(), image.height()});
        record.Arguments({target.x(), target.y(), shown.width(), shown.height()});
    } else {
        constexpr int placeOfHeader = 80;
        record.Bounds(target).Point(target.topLeft()).Point({}).Size(image.size());
        record.Int32(placeOfHeader).Int32(header.size()).Int32(placeOfHeader + header.size()).Int32(rows.size());
        record.Int32(0).Int32(operation).Size(target.size());
    }
    Add(stretchDib, record.Bytes(header).Bytes(rows));
}

// ---- The file

QByteArray CMetafileWriter::Finish()
{
    constexpr int placeOfPalette = 16, endSize = 20;
    Add(end, IsWmf() ? NewRecord() : NewRecord().Int32(0).Int32(placeOfPalette).Int32(endSize));
    return (IsWmf() ? WmfHeader() : EmfHeader()) + records;
}

QByteArray CMetafileWriter::WmfHeader() const
{
    constexpr int checksumOfKey = 0x5711, inMemory = 1, version = 0x300;
    CRecord header = NewRecord();
    header.Int32(0x9AC6CDD7).Int16(0).Point({}).Size(size).Int16(unitsPerInch).Int32(0);
    header.Int16(checksumOfKey ^ size.width() ^ size.height() ^ unitsPerInch);
    header.Int16(inMemory).Int16(wmfHeaderSize / 2).Int16(version).Int32((wmfHeaderSize + records.size()) / 2);
    return header.Int16(int(numbersInUse.size())).Int32(longestRecord / 2).Int16(0).bytes;
}

// Its reference device is ten inches square.
QByteArray CMetafileWriter::EmfHeader() const
{
    constexpr int signature = 0x464D4520, version = 0x10000;
    CRecord header = NewRecord();
    header.Int32(1)
        .Int32(emfHeaderSize)
        .Point({})
        .Size(size)
        .Point({})
        .Size(hundredths)
        .Int32(signature)
        .Int32(version);
    header.Int32(emfHeaderSize + records.size()).Int32(recordCount + 1).Int32(numbersInUse.size() + 1).Zeros(12);
    header.Size(QSize(10, 10) * unitsPerInch).Size({254, 254}).Zeros(12);
    return header.Size({254000, 254000}).bytes;
}
