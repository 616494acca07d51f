#include "data/documents/Sheet.h"
#include "Notices.h"
#include <QBuffer>

using namespace miniexcel;

static QByteArray Written(const excelSheet& sheet, bool expected = true)
{
    QBuffer file;
    file.open(QIODevice::WriteOnly);
    EXPECT_EQ(sheet.Write(file), expected);
    const QByteArray bytes = file.data();
    EXPECT_EQ(bytes.left(8).toHex(' '), "09 00 04 00 02 00 10 00");
    EXPECT_EQ(bytes.right(4).toHex(' '), "0a 00 00 00");
    return bytes.mid(8, bytes.size() - 12);
}

TEST(Sheet, WritesNumbersBeforeTexts)
{
    excelSheet sheet;
    EXPECT_EQ(Written(sheet), "");
    sheet.GetCell(1, 2).SetText("abc");
    sheet.GetCell(1, 2).alignment = excelCell::Centred;
    sheet.GetCell(0, 0).SetText("E");
    sheet.GetCell(0, 1).SetText("1");
    sheet.GetCell(0, 1).SetNumber(12.5);
    sheet.GetCell(0, 1).alignment = excelCell::Right;
    EXPECT_EQ(Written(sheet).toHex(' '),
        "03 00 0f 00 00 00 01 00 00 00 03 00 00 00 00 00 00 29 40 "
        "04 00 09 00 00 00 00 00 00 00 00 01 45 "
        "04 00 0b 00 01 00 02 00 00 00 02 03 61 62 63");
}

TEST(Sheet, KeepsWithinTheFormat)
{
    excelSheet sheet;
    sheet.GetCell(0, 0).SetText(QString(300, 'x'));
    const QByteArray record = QByteArray::fromHex("0400070100000000000000ff") + QByteArray(255, 'x');
    EXPECT_EQ(Written(sheet), record);
    sheet.GetCell(16384, 0).SetNumber(1);
    EXPECT_EQ(Written(sheet, false), record) << "a row that would come round to the first";
}

TEST(Sheet, SaysHowItsAccentsAreWritten)
{
    excelSheet sheet;
    sheet.GetCell(0, 0).SetText("é");
    EXPECT_EQ(Written(sheet).toHex(' '), "42 00 02 00 01 80 04 00 09 00 00 00 00 00 00 00 00 01 e9");
}
