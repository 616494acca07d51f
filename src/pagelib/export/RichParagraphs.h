#pragma once
#include "pagelib/core/DrawingState.h"
#include "pagelib/core/richtext/RtfBlock.h"

/// A laid-out rich text as the formats that have paragraphs of their own need it. Lengths are the document's.
namespace tyx {

struct RichItem {
    enum Kind { Run, Tab, LineBreak, Wrap };

    Kind kind;
    const RtfCharFormat* format; // in the block
    std::string text{};          // as MarkupText gives it; of a wrap, the blank that it stands for, if any
    int position = 0, width = 0; // where a tab leads, from the left edge of the text, and the gap that it leaves
};

struct RichParagraph {
    RtfParaFormat format; // the first has no space before it; one that goes on from a page before, no first indent
    std::vector<RichItem> items{}; // each line has one at least: an empty line, an empty run
    int lineHeight = 0;            // of its highest line
};

std::vector<RichParagraph> ParagraphsOf(const RtfBlock& block, int dpi);

// As a plain text has them.
Alignment AlignmentOf(const RtfParaFormat& format);
std::uint8_t AttributesOf(const RtfCharFormat& format);

}
