#include "competition/BoatCode.h"
#include "core/Text.h"
#include <algorithm>

static QString SixDigits(int number) { return QString::number(number).rightJustified(6, '0'); }

QString MakeBoatCode(const QString& boatType, std::span<const int> licences, int externalNumber)
{
    if (std::any_of(licences.begin(), licences.end(), [](int licence) { return licence < 1; }))
        return "EXT" + SixDigits(externalNumber);
    QString code = boatType;
    for (int licence : licences) code += SixDigits(licence);
    return code;
}

QString PaddedClubNumber(const QString& number)
{
    return number.isEmpty() || number.size() > 3 ? number : "0" + number;
}

QString PastedBoatCode(const QString& text, int& nextExternalNumber)
{
    const QString code = text.trimmed();
    if (code.isEmpty()) return "EXT" + QString::number(nextExternalNumber++);
    return IsNumber(code) ? "TMP" + code : code;
}
