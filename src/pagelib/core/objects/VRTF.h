#pragma once
#include "pagelib/core/objects/Text.h"
#include "pagelib/core/richtext/RtfBlock.h"

namespace tyx {

/// The part of a rich text that stands on one page, in a frame.
class VRTF : public Frame {
public:
    VRTF(const DocData& document, const Rect& requested); // empty, and a free bottom stays so until it gets its text
    explicit VRTF(const StreamContext& in);

    /// Takes off `rest` as much as fits on the document's current page, and draws a free bottom up to the text. With a
    /// fixed one it takes all, and shows what fits. `nextHeight` is the room that a paragraph would find on the next page;
    /// `mayLeavePage` lets it take nothing for that.
    Text::Placed Layout(const DocData& document, RtfCursor& rest, int nextHeight, bool mayLeavePage);

    Rect GetTextRect() const;
    /// The lines that it shows, which point into its tokens. Their resolution may be the other one.
    RtfBlock GetBlock(int dpi) const;
    RtfBlock GetWholeBlock(int dpi) const; // also those that its bottom cuts off

    void Write(const StreamContext& out) const override;
    void ExportTo(ObjectExporter& exporter) const override { exporter.ExportRichText(*this); }

    std::string tokens;

protected:
    void Paint(WYSIWYG& context) const override;

private:
    RtfBlock::Room GetRoom(int dpi) const;
};

}
