#include "competition/BoatCode.h"
#include "core/Number.h"
#include "core/Text.h"
#include <algorithm>

QString MakeBoatCode(const QString& boatType, std::span<const int> licences, int externalNumber)
{
    if (std::any_of(licences.begin(), licences.end(), [](int licence) { return licence < 1; }))
        return "EXT" + Digits(externalNumber, 6);
    QString code = boatType;
    for (int licence : licences) code += Digits(licence, 6);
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
