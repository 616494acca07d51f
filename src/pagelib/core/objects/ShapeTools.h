#pragma once
#include "pagelib/core/DrawingState.h"
#include "pagelib/core/Wysiwyg.h"

/// The pen and the brush of a closed shape.
namespace tyx {

inline void SelectOutline(WYSIWYG& context, const Pen& pen)
{
    if (pen.size) context.SelectPen(pen.color, pen.size, pen.style);
    else context.SelectNoPen();
}

inline void SelectFill(WYSIWYG& context, const Fill& fill, Point deviceOrigin)
{
    context.SelectBrush(fill.color, fill.mode == BkgMode::Transparent, deviceOrigin, fill.hatchStyle, fill.hatchColor);
}

}
