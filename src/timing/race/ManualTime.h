#pragma once
#include "data/values/Status.h"
#include <optional>

/// The statuses that a function key gives, wherever a result is typed.
struct StatusKey {
    const char *key, *name;
    int status;
};
inline constexpr StatusKey statusKeys[] = {{"F5", "Non Parti", ChronoNone},
    {"F6", FindStatus(ChronoAbsent)->name, ChronoAbsent},
    {"F7", FindStatus(ChronoAbandon)->name, ChronoAbandon},
    {"F8", FindStatus(ChronoDisqualified)->name, ChronoDisqualified},
    {"F9", FindStatus(ChronoCapsized)->name, ChronoCapsized}};

/// A time as it is typed into three fields. A status stands in the first, as its word.
struct ManualTime {
    QString minutes, seconds, hundredths;

    static ManualTime Of(int time);  // no time: three empty fields
    std::optional<int> Read() const; // an empty field counts as 0; none when the first is neither a number nor a status
    bool operator==(const ManualTime&) const = default;
};
