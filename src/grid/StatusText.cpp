#include "grid/StatusText.h"
#include "data/values/Chrono.h"

QString CompleteStatusText(const QString& text, const QString& format)
{
    constexpr std::pair<const char*, const char*> beginnings[] = {
        {"n", "Nt"}, {"a", "Abs"}, {"ab", "Abs"}, {"d", "Dsq"}, {"ds", "Dsq"}};
    const QString typed = text.trimmed();
    const auto is = [&](const char* word) { return typed.compare(QLatin1String(word), Qt::CaseInsensitive) == 0; };
    for (const RunStatus& status : runStatuses)
        if (is(status.code)) return status.code;
    for (const auto& [beginning, code] : beginnings)
        if (is(beginning)) return code;
    return FormatChrono(ParseChrono(typed, format), format);
}
