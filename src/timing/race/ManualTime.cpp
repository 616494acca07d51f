#include "timing/race/ManualTime.h"
#include "core/Number.h"
#include "core/Text.h"

ManualTime ManualTime::Of(int time)
{
    if (time <= 0) return {FormatChrono(time, "%vide0"), {}, {}};
    return {Digits(time / 60000, 2), Digits(time / 1000 % 60, 2), Digits(time / 10 % 100, 2)};
}

std::optional<int> ManualTime::Read() const
{
    const QString first = minutes.trimmed();
    if (first.isEmpty() || IsNumber(first))
        return Saturated(LeadingInt(first) * qint64(60000) + LeadingInt(seconds) * 1000 + LeadingInt(hundredths) * 10);
    const int status = ParseChrono(first, {});
    if (status > 0 || FormatChrono(status, {}).compare(first, Qt::CaseInsensitive) != 0) return {};
    return status;
}
