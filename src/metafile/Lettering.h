#pragma once
#include "metafile/Objects.h"
#include <QPainterPath>

namespace metafile {

/// A line of text as outlines, so that no size that a file asks for reaches the font engine. It starts at (0, 0) on its
/// base line and runs to the right, with y downwards.
struct Lettering {
    QPainterPath letters;
    QRectF cell;
};

/// The advances, from each character to the next, are the font's own when there are none. A font without a width of
/// its own is widened by the stretch.
Lettering LetteringOf(const QString& text, const QList<double>& advances, const Font& font, double stretch);

}
