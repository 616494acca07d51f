#include "ui/FontText.h"
#include <QFontInfo>

QString FontToString(const QFont& font)
{
    return QString("%1|0|0|0|%2|%3|%4|%5|0|0|0|0|0|%6")
        .arg(-QFontInfo(font).pixelSize())
        .arg(int(font.weight()))
        .arg(int(font.italic()))
        .arg(int(font.underline()))
        .arg(int(font.strikeOut()))
        .arg(font.family());
}

QFont StringToFont(const QString& text, QFont font)
{
    const QString family = text.section('|', -1);
    const QStringList numbers = text.split('|');
    const auto number = [&](int at, int missing) {
        bool isNumber = true;
        for (int i = 0; i < at && isNumber; ++i) numbers.value(i).toInt(&isNumber); // a gap ends the reading
        const int value = isNumber ? numbers.value(at).toInt(&isNumber) : 0;
        return isNumber ? value : missing;
    };
    if (const int height = std::abs(number(0, 0)); height > 0 && height < 1000) font.setPixelSize(height);
    font.setWeight(QFont::Weight(std::clamp(number(4, font.weight()), 1, 1000)));
    font.setItalic(number(5, font.italic()));
    font.setUnderline(number(6, font.underline()));
    font.setStrikeOut(number(7, font.strikeOut()));
    if (text.contains('|') && !family.isEmpty()) font.setFamily(family);
    return font;
}

bool IsFontInstalled(const QString& family)
{
    const QString found = QFontInfo(QFont(family)).family();
    return found.compare(family, Qt::CaseInsensitive) == 0 ||
           found == QString(family).replace("Arial", "Liberation Sans");
}
