#pragma once
#include <QColor>

/// Wherever the window shows boats of one kind, it is in these two shades.
struct Shades {
    QColor dark, light;
};

namespace StateColours {
inline constexpr Shades toStart{{0, 192, 0}, {0, 255, 0}}, onCourse{{255, 128, 0}, {255, 192, 0}};
inline constexpr Shades finished{{192, 0, 0}, {255, 0, 0}}, ranked{{0, 0, 255}, {0, 128, 255}};
inline constexpr QColor inter1{255, 255, 0}, inter2{0, 255, 255}, manual{255, 0, 0}, waiting{255, 255, 0};
}
