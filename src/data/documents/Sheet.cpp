#include "data/documents/Sheet.h"
#include "core/Text1252.h"
#include <QDataStream>

namespace miniexcel {

void excelCell::SetNumber(double value)
{
    kind = Number;
    number = value;
}

void excelCell::SetText(const QString& value)
{
    kind = Text;
    text = value;
}

excelCell& excelSheet::GetCell(int row, int column)
{
    if (rows.size() <= size_t(row)) rows.resize(size_t(row) + 1);
    auto& cells = rows[size_t(row)];
    if (cells.size() <= size_t(column)) cells.resize(size_t(column) + 1);
    return cells[size_t(column)];
}

bool excelSheet::HasAccents() const
{
    for (const auto& cells : rows)
        for (const excelCell& cell : cells)
            if (cell.kind == excelCell::Text && cell.text.toUtf8().size() > cell.text.size()) return true;
    return false;
}

bool excelSheet::Write(QIODevice& file) const
{
    constexpr size_t mostRows = 16384, mostColumns = 256;
    QDataStream out(&file);
    out.setByteOrder(QDataStream::LittleEndian);
    const auto begin = [&](int record, qsizetype length) { out << quint16(record) << quint16(length); };

    begin(9, 4);
    out << quint16(2) << quint16(0x10); // version, worksheet
    if (HasAccents()) {                 // readers take texts for ASCII unless a code page says otherwise
        begin(0x42, 2);
        out << quint16(0x8001); // Windows-1252
    }
    bool complete = true;
    for (const auto kind : {excelCell::Number, excelCell::Text})
        for (size_t row = 0; row < rows.size(); ++row)
            for (size_t column = 0; column < rows[row].size(); ++column) {
                const excelCell& cell = rows[row][column];
                if (cell.kind != kind) continue;
                if (row >= mostRows || column >= mostColumns) {
                    complete = false;
                    continue;
                }
                const QByteArray text = To1252(cell.text).left(255);
                begin(kind == excelCell::Number ? 3 : 4, kind == excelCell::Number ? 15 : 8 + text.size());
                out << quint16(row) << quint16(column) << quint16(0) << quint8(cell.alignment);
                if (kind == excelCell::Number) out << cell.number;
                else {
                    out << quint8(text.size());
                    out.writeRawData(text.constData(), int(text.size()));
                }
            }
    begin(10, 0);
    return complete && out.status() == QDataStream::Ok;
}

}
