#include "ui/FontText.h"
#include <QFontInfo>
#include <tuple>

void LogFont::Take(const QFont& font)
{
    height = -QFontInfo(font).pixelSize();
    weight = font.weight();
    italic = font.italic();
    underline = font.underline();
    strikeOut = font.strikeOut();
    face = font.family();
}

LogFont::operator QFont() const
{
    constexpr int largest = 999;
    QFont font;
    if (!face.isEmpty()) font.setFamily(face);
    if (height != 0 && height >= -largest && height <= largest) font.setPixelSize(std::abs(height));
    font.setWeight(weight > 0 ? QFont::Weight(std::min(weight, 1000)) : QFont::Normal);
    font.setItalic(italic);
    font.setUnderline(underline);
    font.setStrikeOut(strikeOut);
    return font;
}

static auto NumbersOf(auto& font)
{
    return std::tie(font.height,
        font.width,
        font.escapement,
        font.orientation,
        font.weight,
        font.italic,
        font.underline,
        font.strikeOut,
        font.characterSet,
        font.outputPrecision,
        font.clipPrecision,
        font.quality,
        font.pitchAndFamily);
}

QString FontToString(const LogFont& font)
{
    const auto write = [](auto... numbers) { return QStringList{QString::number(numbers)...}; };
    return std::apply(write, NumbersOf(font)).join('|') + '|' + font.face;
}

LogFont StringToFont(const QString& text, LogFont font)
{
    QStringList fields = text.split('|');
    if (fields.size() > 1) font.face = fields.takeLast();
    const auto read = [&]<class Number>(Number& number) {
        bool isNumber = false;
        const int value = fields.isEmpty() ? 0 : fields.takeFirst().toInt(&isNumber);
        if (isNumber) number = Number(value);
        return isNumber;
    };
    std::apply([&](auto&... numbers) { (read(numbers) && ...); }, NumbersOf(font)); // a gap ends the reading
    return font;
}

bool IsFontInstalled(const QString& family)
{
    const QString found = QFontInfo(QFont(family)).family();
    return found.compare(family, Qt::CaseInsensitive) == 0 ||
           found == QString(family).replace("Arial", "Liberation Sans");
}
