#pragma once
#include <QColor>

class QPalette;

namespace tyx {

/// The colours of the bars and rulers, derived from the desktop's so that they stand out from each other in any scheme.
struct ThemeColors {
    QColor gradientStart, gradientEnd; // alike in the flat theme
    QColor darkLine, marker;
    QColor hoverFill, pressedFill, hoverOutline;
    QColor latchedFill, latchedOutline;
};

ThemeColors BuildThemeColors(int theme, const QPalette& palette); // 0 is flat

}
