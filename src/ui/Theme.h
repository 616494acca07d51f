#pragma once
#include <QtWidgets>

/// Frame controls in the desktop's own look, for windows that draw their cells themselves:
///     theThemeHelper.DrawCheckBox(painter, box, CThemeHelper::Checked);
class CThemeHelper {
public:
    enum State { Normal = 0, Inactive = 0x100, Pushed = 0x200, Checked = 0x400 };
    void DrawScrollArrow(QPainter& painter, const QRect& area, Qt::ArrowType arrow, int state = Normal) const;
    void DrawComboButton(QPainter& painter, const QRect& area, int state = Normal) const;
    void DrawSizeGrip(QPainter& painter, const QRect& area) const;
    void DrawCheckBox(QPainter& painter, const QRect& area, int state = Normal) const;
    void DrawPushButton(QPainter& painter, const QRect& area, int state = Normal) const;
};
inline constexpr CThemeHelper theThemeHelper;

// One pixel wide at any scale, in the colours that the desktop gives to edges
inline QPen ShadowPen() { return {QApplication::palette().dark(), 0}; }
inline QPen DarkShadowPen() { return {QApplication::palette().shadow(), 0}; }
inline QPen HighlightPen() { return {QApplication::palette().light(), 0}; }
inline QPen FacePen() { return {QApplication::palette().button(), 0}; }
inline QBrush FaceBrush() { return QApplication::palette().button(); }
