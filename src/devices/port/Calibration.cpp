#include "devices/port/Calibration.h"
#include "core/Profile.h"

static constexpr const char *section = "CHRONO_ONLINE", *computedKey = "CALIBRATION_PC",
                            *referenceKey = "CALIBRATION_REF";

Calibration Calibration::FromProfile()
{
    return {profile().Number(section, computedKey), profile().Number(section, referenceKey)};
}

bool Calibration::Save() const
{
    return profile().Write(section, {{computedKey, computed}, {referenceKey, reference}});
}
