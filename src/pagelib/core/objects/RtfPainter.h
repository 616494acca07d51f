#pragma once
#include "pagelib/core/richtext/RtfLineBreaker.h"
#include "pagelib/core/Wysiwyg.h"

namespace tyx {

/// Draws lines that were placed at the context's layout resolution into a rectangle of the document.
void PaintRichText(WYSIWYG& context, const Rect& area, const std::vector<RtfLine>& lines);

}
