#include "pagelib/core/objects/Text.h"
#include "pagelib/core/DocData.h"
#include "pagelib/core/LineBreaker.h"
#include "pagelib/core/Wysiwyg.h"
#include "pagelib/devices/fonts/DalFontManager.h"
#include <utility>

namespace tyx {

namespace {

constexpr int slack = 2000; // so that what was measured still fits when it is drawn
constexpr std::size_t longestStoredFontName = 31;

TextFont FontOf(const DrawingState& state)
{
    const int attributes = state.bold * TextFont::Bold | state.underline * TextFont::Underline |
                           state.italic * TextFont::Italic | state.strikeOut * TextFont::StrikeOut;
    return {state.fontName, state.fontSize, std::uint8_t(attributes), state.rotation, state.charset};
}

}

Text::Text(const DocData& document, const Rect& requested)
    : Frame(document, requested, TyxObjectKind::Text),
      font(FontOf(document.state)),
      alignment(document.state.alignment),
      textColor(document.state.textColor),
      charPlacement(document.state.charPlacement)
{
    if (charPlacement != 0 && alignment != Alignment::Right) alignment = Alignment::Left;
}

Text::Text(const StreamContext& in) : Frame(in, TyxObjectKind::Text)
{
    RfwStream& stream = in.stream;
    font.name = stream.ReadText(std::uint16_t(stream.ReadInt16())).substr(0, longestStoredFontName);
    text = stream.ReadString();
    font.size = stream.ReadInt16();
    alignment = Alignment(stream.ReadByte());
    font.rotation = stream.ReadInt16();
    font.attributes = stream.ReadByte();
    textColor = stream.ReadInt32();
    if (in.version < 1) return;
    font.charset = stream.ReadByte();
    if (in.level >= 3000) charPlacement = in.version >= 4 ? stream.ReadInt32() : stream.ReadByte();
}

void Text::Write(const StreamContext& out) const
{
    Frame::Write(out);
    RfwStream& stream = out.stream;
    const std::string_view name = std::string_view(font.name).substr(0, UINT16_MAX);
    stream.WriteInt16(std::int16_t(name.size()));
    stream.WriteText(name);
    stream.WriteString(text);
    stream.WriteInt16(std::int16_t(font.size));
    stream.WriteByte(std::uint8_t(alignment));
    stream.WriteInt16(std::int16_t(font.rotation));
    stream.WriteByte(font.attributes);
    stream.WriteInt32(std::int32_t(textColor));
    stream.WriteByte(font.charset);
    stream.WriteInt32(charPlacement);
}

Text::Placed Text::Layout(const DocData& document, std::string_view& rest)
{
    const TyxPage& page = document.layout.GetPage();
    const AutoBreak mode = document.state.autoBreak;
    const int margin = page.outRect.bottom;
    if (BreaksPages(mode) && rect.top >= margin) {
        CloseFreeEdges();
        return Placed::Nothing;
    }
    if (mode != AutoBreak::NoLimits && rect.top < margin && margin < rect.bottom) rect.bottom = Free;
    if (rect.right != Free && rect.bottom != Free) {
        text = std::exchange(rest, {});
        return Placed::All;
    }
    const std::optional<Size> room = FindRoom(page);
    if (!room) { // it lies beside the paper
        CloseFreeEdges();
        rest = {};
        return Placed::All;
    }

    const bool keepsAll = rect.bottom != Free && rect.bottom < margin;
    const auto [size, length] = Measure(rest, *room, document.GetRenderResolution(), mode == AutoBreak::NoLimits);
    Resize(size);
    if (keepsAll || length == rest.size()) {
        text = std::exchange(rest, {});
        return Placed::All;
    }
    KeepPart(rest.substr(0, length));
    rest.remove_prefix(length);
    return length > 0 ? Placed::Part : Placed::Nothing;
}

void Text::SetText(const DocData& document, std::string_view whole)
{
    text = whole;
    if (rect.right != Free && rect.bottom != Free) return;
    const std::optional<Size> room = FindRoom(document.layout.GetPage());
    if (room) Resize(Measure(text, *room, document.GetRenderResolution(), true).size);
    else CloseFreeEdges();
}

/// The length of the lines, and the height that they may take together. A free edge reaches to the margin or, when
/// the text begins outside it, to the edge of the paper.
std::optional<Size> Text::FindRoom(const TyxPage& page) const
{
    const bool insideX = rect.left < page.outRect.right, insideY = rect.top < page.outRect.bottom;
    if ((!insideX && rect.left > page.size.width) || (!insideY && rect.bottom > page.size.height)) return {};
    Size free{Minus(insideX ? page.outRect.right : page.size.width, rect.left),
        Minus(insideY ? page.outRect.bottom : page.size.height, rect.top)};
    if (IsSideways(font.rotation)) std::swap(free.width, free.height);
    return Size{rect.right == Free ? free.width : rect.Width(), rect.bottom == Free ? free.height : rect.Height()};
}

Text::Measured Text::Measure(std::string_view whole, Size room, int dpi, bool anyHeight) const
{
    const bool framed = pen.size != 0;
    const auto toLayout = [&](int length) { return Rescaled(length, dpi, unitsPerInch); };
    const auto toInternal = [&](int length) { return Rescaled(length, unitsPerInch, dpi); };
    const Rect inner = Rect{0, 0, room.width, room.height}.Grown(-std::int64_t(GetInnerInset()));
    const auto layoutFont = DalFontManager::Instance().GetFont(font.ToLogFont(dpi));
    const TextMetrics& metrics = layoutFont->GetTextMetrics();
    const LineBreaker breaker(*layoutFont,
        toLayout(Minus(inner.Width(), framed ? 2 * textMargin : 0)),
        double(charPlacement) * dpi / unitsPerInch);

    const int padding = framed ? metrics.internalLeading : 0; // above and below
    const int lineHeight = Plus(metrics.height, metrics.externalLeading);
    const int limit = Plus(toLayout(inner.Height()), 3 - std::int64_t(padding));
    int height = padding, widest = 0;
    std::string_view rest = whole;
    while (!rest.empty() && (anyHeight || Plus(height, lineHeight) < limit)) {
        widest = std::max(widest, breaker.WidthOf(breaker.TakeLine(rest).text));
        height = Plus(height, lineHeight);
    }

    const int margins = !framed ? 0 : font.attributes & TextFont::Italic ? 3 * textMargin : 2 * textMargin;
    Size size{Plus(toInternal(widest), margins + slack), Plus(toInternal(Plus(height, padding)), slack)};
    if (whole.empty() && !framed) size = {};
    const std::int64_t outerInset = GetOuterInset();
    return {{Plus(std::min(size.width, room.width), outerInset), Plus(size.height, outerInset)},
        whole.size() - rest.size()};
}

void Text::Resize(Size measured)
{
    if (rect.right != Free) measured.width = rect.Width();
    if (IsSideways(font.rotation)) std::swap(measured.width, measured.height);
    rect.right = Plus(rect.left, measured.width);
    rect.bottom = Plus(rect.top, measured.height);
}

void Text::CloseFreeEdges()
{
    if (rect.right == Free) rect.right = rect.left;
    if (rect.bottom == Free) rect.bottom = rect.top;
}

void Text::KeepPart(std::string_view part)
{
    text = part;
    if (alignment != Alignment::Justified) return;
    alignment = Alignment::JustifiedToTheEnd;
    text.erase(text.find_last_not_of(' ') + 1);
}

Rect Text::GetTextRect() const
{
    const Rect area = rect.Grown(-std::int64_t(GetInnerInset()));
    const int margin = pen.size != 0 ? textMargin : 0;
    return IsSideways(font.rotation) ? area.Adjusted(0, margin, 0, -margin) : area.Adjusted(margin, 0, -margin, 0);
}

void Text::Paint(WYSIWYG& context) const
{
    Frame::Paint(context);
    if (text.empty()) return;
    context.SetFont(font);
    context.GetDevice().SetTextColor(textColor);
    context.DrawText(GetTextRect(), text, {alignment, pen.size != 0, charPlacement});
}

}
