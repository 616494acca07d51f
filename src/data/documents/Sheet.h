#pragma once
#include <QString>
#include <vector>

class QIODevice;

/// A worksheet in the oldest spreadsheet format that every program still opens (BIFF2): numbers and texts, without formulas.
///
///     excelSheet sheet;
///     sheet.GetCell(0, 1).SetNumber(12.5);
///     sheet.GetCell(0, 1).alignment = excelCell::Right;
///     sheet.Write(file);
namespace miniexcel {

class excelCell {
public:
    enum Alignment { General = 0, Centred = 2, Right = 3 };
    Alignment alignment = General;
    void SetNumber(double value);
    void SetText(const QString& value); // the first 255 characters

private:
    friend class excelSheet;
    enum { Empty, Number, Text } kind = Empty;
    double number = 0;
    QString text;
};

class excelSheet {
public:
    excelCell& GetCell(int row, int column); // from 0; valid until the next cell is asked for
    bool Write(QIODevice& file) const;       // false when a cell has no place in the format or the device refused

private:
    bool HasAccents() const;
    std::vector<std::vector<excelCell>> rows;
};

}
