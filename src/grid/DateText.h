#pragma once
#include "data/values/Date.h"
#include <optional>

/// The order in which a date is typed and shown, and the digits of its year.
enum class DateOrder { DMY4, DMY2, Y4MD, Y2MD };
QString GetDateFormat(DateOrder order);

/// What people type for a date: "1/2/24", "01022024" or "3 4 99"; "ma" for the next Tuesday after the present date,
/// "+10" and "-1" for days from it; "a" or nothing for today, "d" for tomorrow, "h" for yesterday. Anything else, and a
/// day that no calendar has, is no date.
std::optional<DateTime> ParseDateText(
    const QString& text, DateOrder order, const DateTime& present, const DateTime& today);
