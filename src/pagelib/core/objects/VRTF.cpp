#include "pagelib/core/objects/VRTF.h"
#include "pagelib/core/DocData.h"
#include "pagelib/core/objects/RtfPainter.h"

namespace tyx {

VRTF::VRTF(const DocData& document, const Rect& requested) : Frame(document, requested, TyxObjectKind::RichText)
{
    rect.left = std::max(rect.left, 0);
    if (rect.right == Free) rect.right = Plus(rect.left, unitsPerCentimetre);
}

VRTF::VRTF(const StreamContext& in) : Frame(in, TyxObjectKind::RichText)
{
    if (auto checked = CheckStoredTokens(in.stream.ReadString(), in.version < 4)) tokens = std::move(*checked);
    else in.stream.SetGood(false);
}

void VRTF::Write(const StreamContext& out) const
{
    Frame::Write(out);
    out.stream.WriteString(tokens);
}

Rect VRTF::GetTextRect() const
{
    const int margin = pen.size != 0 ? textMargin : 0;
    return rect.Grown(-std::int64_t(GetInnerInset())).Adjusted(margin, 0, -margin, 0);
}

RtfBlock::Room VRTF::GetRoom(int dpi) const
{
    const Rect area = GetTextRect();
    return {
        {Rescaled(area.Width(), dpi, unitsPerInch), Rescaled(area.Height(), dpi, unitsPerInch)}, dpi, pen.size != 0};
}

RtfBlock VRTF::GetBlock(int dpi) const
{
    const auto blockAt = [this](int dpi) {
        return RtfBlock(RtfCursor(tokens), GetRoom(dpi), RtfBlock::PageBreaks::EndTheLine);
    };
    RtfBlock block = blockAt(dpi);
    if (block.GetStop().IsAtEnd()) return block;
    RtfBlock other = blockAt(OtherLayoutDpi(dpi));
    return other.GetStop().IsAtEnd() ? std::move(other) : std::move(block);
}

RtfBlock VRTF::GetWholeBlock(int dpi) const
{
    RtfBlock::Room room = GetRoom(dpi);
    room.size.height = INT32_MAX;
    return {RtfCursor(tokens), room, RtfBlock::PageBreaks::EndTheLine};
}

Text::Placed VRTF::Layout(const DocData& document, RtfCursor& rest, int nextHeight, bool mayLeavePage)
{
    const TyxPage& page = document.layout.GetPage();
    const int margin = document.state.autoBreak == AutoBreak::NoLimits ? page.size.height : page.outRect.bottom;
    if (rect.bottom != Free && !(rect.top < margin && margin < rect.bottom)) {
        tokens = rest.walker.GetRest(); // only a text's first object can have a fixed bottom
        return Text::Placed::All;
    }
    rect.bottom = rect.top < margin ? margin : page.size.height;
    const int dpi = document.GetRenderResolution();
    RtfBlock block(rest, GetRoom(dpi), RtfBlock::PageBreaks::EndTheBlock);
    block.KeepTogether(Rescaled(nextHeight, dpi, unitsPerInch), mayLeavePage);

    tokens = rest.TokensUpTo(block.GetStop());
    rest = block.GetStop();
    rect.bottom = rect.top;
    if (block.GetLines().empty()) return rest.IsAtEnd() ? Text::Placed::All : Text::Placed::Nothing;
    rect.bottom = Plus(rect.top, Rescaled(block.GetHeight(), unitsPerInch, dpi) + std::int64_t(2) + GetOuterInset());
    return rest.IsAtEnd() ? Text::Placed::All : Text::Placed::Part;
}

void VRTF::Paint(WYSIWYG& context) const
{
    Frame::Paint(context);
    const int dpi = context.GetLayoutDpi();
    const RtfBlock block = GetBlock(dpi);
    context.SetLayoutDpi(block.GetDpi());
    PaintRichText(context, GetTextRect(), block.GetLines());
    context.SetLayoutDpi(dpi);
}

}
