#include "pagelib/core/TextFlow.h"
#include "pagelib/core/EmbeddedFlags.h"
#include <algorithm>
#include <utility>

namespace tyx {

namespace {

/// A host's text as objects take it, and the drawing state that holds for it while this lives.
class PreparedText {
public:
    PreparedText(DocData& document, std::string_view given, TextFrame frame)
        : flags(document, given), pen(document.state.pen), text(given)
    {
        std::erase(text, '\r');
        std::ranges::replace(text, '\t', ' '); // the built-in fonts have no tab: the words would touch
        if (frame == TextFrame::None) penSize = std::exchange(pen.size, 0);
    }
    ~PreparedText() { pen.size = penSize.value_or(pen.size); }

    std::string_view Get() const { return text; }

private:
    EmbeddedFlags flags;
    Pen& pen;
    std::optional<int> penSize;
    std::string text;
};

bool GoToNextPage(DocData& document)
{
    TyxLayout& layout = document.layout;
    const int next = layout.GetPageNumber() + 1;
    if (!(next > layout.GetPageCount() ? document.PageBreak() : layout.GotoPage(next))) return false;
    document.host.Send(TyxHostMessage::AutoPageBreak);
    return true;
}

std::string WithPageNumber(std::string text, int number)
{
    constexpr std::string_view placeholder = "@PAGE";
    if (const auto at = text.find(placeholder); at != text.npos)
        text.replace(at, placeholder.size(), std::to_string(number));
    return text;
}

}

int WriteText(DocData& document, const Rect& requested, std::string_view text, TextFrame frame)
{
    const PreparedText prepared(document, text, frame);
    document.lastError = TyxError::None;
    const AutoBreak mode = document.state.autoBreak;
    std::string_view rest = prepared.Get();
    Rect area = requested;
    for (bool isFirstPage = true;; isFirstPage = false) {
        auto object = std::make_unique<Text>(document, area);
        const Text::Placed placed = object->Layout(document, rest);
        const Rect used = object->rect;
        if (placed != Text::Placed::Nothing) document.layout.Append(std::move(object));
        if (placed == Text::Placed::All || !BreaksPages(mode)) return used.bottom;

        if ((placed == Text::Placed::Nothing && !isFirstPage) || !GoToNextPage(document)) {
            if (document.lastError == TyxError::None) document.lastError = TyxError::Failed;
            return used.bottom;
        }
        area = mode == AutoBreak::Full ? Rect{OutLeft, OutTop, OutRight, Free}
                                       : Rect{used.left, OutTop, requested.right, Free};
    }
}

Text::Placed RenderText(DocData& document, const Rect& requested, std::string_view text, TextFrame frame)
{
    const PreparedText prepared(document, text, frame);
    std::string_view rest = prepared.Get();
    Text object(document, requested);
    const Text::Placed placed = object.Layout(document, rest);
    document.layout.SetRenderedSize({object.rect.Width(), object.rect.Height()});
    return placed;
}

void DefineRunningText(DocData& document, DocData::RunningText& slot, const Rect& requested, std::string_view text)
{
    if (slot) return;
    const PreparedText prepared(document, text, TextFrame::WithThePen);
    slot = [&document, model = Text(document, requested), text = std::string(prepared.Get())](int pageNumber) {
        auto object = std::make_unique<Text>(model);
        object->SetText(document, WithPageNumber(text, pageNumber));
        return object;
    };
    document.layout.AppendAside(slot(document.layout.GetPageNumber()));
}

}
