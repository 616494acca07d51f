#pragma once
#include "ui/Banner.h"
#include "ui/Colours.h"

/// Wherever the window shows boats of one kind, it is in this hue.
namespace StateColours {
inline constexpr QColor toStart{0, 192, 0}, onCourse{255, 128, 0}, finished{192, 0, 0}, ranked{0, 128, 255};
inline constexpr QColor inter1{255, 255, 0}, inter2{0, 255, 255}, manual{255, 0, 0}, waiting{255, 255, 0};
}

inline void Tint(CWndBanner& banner, const QColor& hue) { banner.SetColors(Pale(hue), Pale(hue), Colours::ink); }
