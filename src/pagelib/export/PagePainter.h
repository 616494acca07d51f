#pragma once
#include "pagelib/core/Wysiwyg.h"

namespace tyx {

/// Draws the objects of one page that reach into `area`, a rectangle of the device: of the shown page on a screen, of
/// the current page in a print or a picture. The paper is the caller's. `goesOn` is asked after each object; the
/// answer is false when it said no. A host may change the pages while it paints an object of its own.
///
///     DalWin device(painter);
///     WYSIWYG context(&document, device, {.zoom = scale});
///     PaintPage(context, visiblePart);
bool PaintPage(WYSIWYG& context, const Rect& area, const std::function<bool()>& goesOn = {});

}
