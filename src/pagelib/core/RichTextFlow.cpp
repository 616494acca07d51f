#include "pagelib/core/RichTextFlow.h"
#include "pagelib/core/objects/VRTF.h"
#include "pagelib/core/richtext/RtfReader.h"

namespace tyx {

namespace {

std::unique_ptr<VRTF> NewObject(const DocData& document, const Rect& requested, TextFrame frame)
{
    auto object = std::make_unique<VRTF>(document, requested);
    if (frame == TextFrame::None) object->pen.size = 0;
    return object;
}

bool GoToNextPage(DocData& document)
{
    TyxLayout& layout = document.layout;
    if (layout.GetPageNumber() < layout.GetPageCount()) return layout.GotoPage(layout.GetPageNumber() + 1);
    if (!document.PageBreak()) return false;
    document.host.Send(TyxHostMessage::AutoPageBreak);
    return true;
}

}

std::optional<std::string> ReadRichText(DocData& document, RfwStream& source)
{
    const DrawingState& state = document.state;
    const RtfCharFormat character{.fontName = state.fontName,
        .charset = state.charset,
        .size = std::max<int>(state.fontSize, 1),
        .bold = state.bold,
        .italic = state.italic,
        .underline = state.underline,
        .textColor = state.textColor,
        .background = state.fill.color};
    const std::int64_t start = source.Tell();
    const std::string input = source.ReadText(source.BytesLeft());
    const RtfReader reader(input, {character, state.paragraph}, document.rtfTables);
    source.SeekSet(start + reader.GetLengthRead());
    document.lastError = source.IsGood() ? reader.GetError() : TyxError::ReadFailed;
    if (document.lastError != TyxError::None) return {};
    return reader.GetTokens();
}

int InsertRichText(DocData& document, const Rect& requested, std::string_view tokens, TextFrame frame)
{
    TyxLayout& layout = document.layout;
    const AutoBreak mode = document.state.autoBreak;
    RtfCursor rest(tokens);
    Rect area = requested;
    int bottom = 0;
    for (bool isFirstPage = true;; isFirstPage = false) {
        auto object = NewObject(document, area, frame);
        const bool isBelowMargin = BreaksPages(mode) && object->rect.top >= layout.GetPage().outRect.bottom;
        const auto placed = isBelowMargin ? Text::Placed::Nothing
                                          : object->Layout(document, rest, layout.GetNextOutHeight(), isFirstPage);
        const Rect used = object->rect;
        if (placed != Text::Placed::Nothing) {
            bottom = used.bottom;
            layout.Append(std::move(object));
        }
        if (placed == Text::Placed::All || !BreaksPages(mode)) return bottom;

        if ((placed == Text::Placed::Nothing && !isFirstPage) || !GoToNextPage(document)) {
            if (document.lastError == TyxError::None) document.lastError = TyxError::Failed;
            return bottom;
        }
        area =
            mode == AutoBreak::Full ? Rect{OutLeft, OutTop, OutRight, Free} : Rect{used.left, OutTop, used.right, Free};
    }
}

Text::Placed RenderRichText(DocData& document, const Rect& requested, std::string_view tokens, TextFrame frame)
{
    RtfCursor rest(tokens);
    const auto object = NewObject(document, requested, frame);
    const Text::Placed placed = object->Layout(document, rest, document.layout.GetNextOutHeight(), true);
    document.layout.SetRenderedSize({object->rect.Width(), object->rect.Height()});
    return placed;
}

}
