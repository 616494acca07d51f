#pragma once
#include "pagelib/base/Geometry.h"
#include <string_view>

namespace tyx {

struct NamedColor {
    std::string_view name;
    Color color;
};

/// The colours that embedded flags know by name, in the order in which rich text numbers them from 1.
inline constexpr NamedColor namedColors[] = {{"Black", 0x000000},
    {"DkGray", 0x808080},
    {"Gray", 0xC0C0C0},
    {"LtGray", 0xE6E6E6},
    {"White", 0xFFFFFF},
    {"DkRed", 0x000080},
    {"Red", 0x0000C0},
    {"LtRed", 0x0000FF},
    {"DkOrange", 0x0040FF},
    {"Orange", 0x0080FF},
    {"LtOrange", 0x00C0FF},
    {"DkYellow", 0x00E0E0},
    {"Yellow", 0x00F2F2},
    {"LtYellow", 0x00FFFF},
    {"DkGreen", 0x008000},
    {"Green", 0x00C000},
    {"LtGreen", 0x00FF00},
    {"HiGreen", 0x80FF00},
    {"BlueGreen", 0x808000},
    {"Olive", 0x008080},
    {"Brown", 0x005080},
    {"DkBlue", 0x800000},
    {"Blue", 0xFF0000},
    {"LtBlue", 0xFF8000},
    {"LtLtBlue", 0xFFA000},
    {"HiBlue", 0xFFC000},
    {"Cyan", 0xFFFF00},
    {"DkPurple", 0x800080},
    {"Purple", 0xC000C0},
    {"Magenta", 0xFF00FF}};

}
