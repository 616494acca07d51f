#include "timing/tools/TimeSum.h"
#include "core/Number.h"
#include "data/values/Chrono.h"

static std::optional<int> ValueOf(TimeSum::Term unknown, int start, int finish, int time)
{
    if (std::min({start, finish, time}) < 0) return {}; // a status
    if (unknown == TimeSum::Finish) return Saturated(qint64(start) + time);
    if (unknown == TimeSum::Start) return finish >= time ? std::optional(finish - time) : std::nullopt;
    return start < finish ? std::optional(finish - start) : std::nullopt;
}

void TimeSum::Solve(Term unknown, const QString& format)
{
    texts[unknown].clear();
    std::array<int, 3> values{};
    for (const Term term : {Start, Finish, Time}) {
        if (texts[term].isEmpty()) continue;
        values[term] = ParseChrono(texts[term], format);
        texts[term] = FormatChrono(values[term], format);
    }
    if (const auto value = ValueOf(unknown, values[Start], values[Finish], values[Time]))
        texts[unknown] = FormatChrono(*value, format);
}
