#include "script/machine/LuaValue.h"
#include <climits>
#include <cmath>

int LuaValue::ToInt() const
{
    if (const bool* truth = As<bool>()) return *truth;
    const double* number = As<double>();
    return number && !std::isnan(*number) ? int(std::clamp<double>(*number, INT_MIN, INT_MAX)) : 0;
}

QString LuaValue::ToText() const
{
    if (const double* number = As<double>()) return QString::number(*number, 'g', 14); // as Lua writes it
    const QString* text = As<QString>();
    return text ? *text : QString();
}
