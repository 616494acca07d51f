#pragma once
#include <QPainter>

/// How a cell's text stands in it. Windows and stored reports name these words by their numbers.
enum DrawFormat : uint {
    DT_CENTER = 0x1,
    DT_RIGHT = 0x2,
    DT_VCENTER = 0x4,
    DT_BOTTOM = 0x8,
    DT_WORDBREAK = 0x10,
    DT_SINGLELINE = 0x20,
    DT_NOPREFIX = 0x800,
    DT_END_ELLIPSIS = 0x8000,

    DrawLeft = 0x8024,
    DrawCentre = 0x8025,
    DrawRight = 0x8026,
    DrawDefault = 0x8824
};

int TextFlags(uint format); // Qt's alignment and text flags

inline bool IsVertical(int escapement) { return std::abs(escapement) == 900; }

/// In the painter's font and pen. The format of a vertical text turns with it.
void DrawText(QPainter& painter, const QRect& area, const QString& text, uint format, int escapement = 0);
