#include "pagelib/core/objects/RtfPainter.h"
#include <ranges>

namespace tyx {

namespace {

int SpacesIn(const RtfPiece& piece) { return int(std::ranges::count(piece.text, ' ')); }

/// The pieces where their alignment puts them, from the left edge of the text.
std::vector<RtfPiece> Aligned(const RtfLine& line)
{
    std::vector<RtfPiece> pieces = line.pieces;
    const RtfCode alignment = line.paragraph.alignment;
    const int free = std::max(Minus(line.room, line.GetWidth()), 0);
    const int indent = Plus(line.indent,
        alignment == RtfCode::AlignRight ? free
        : alignment == RtfCode::Centre   ? free / 2
                                         : 0);
    for (RtfPiece& piece : pieces) piece.x = Plus(piece.x, indent);
    if (alignment != RtfCode::Justify || line.end != RtfLine::Wrapped) return pieces;

    // What stands before a tab stays, or the stop would move.
    const auto stretched = std::ranges::subrange(
        std::find_if(pieces.rbegin(), pieces.rend(), [](const RtfPiece& piece) { return piece.text.empty(); }).base(),
        pieces.end());
    int gaps = 0, passed = 0;
    for (const RtfPiece& piece : stretched) gaps += SpacesIn(piece);
    if (gaps == 0) return pieces;
    for (RtfPiece& piece : stretched) {
        const int before = MulDiv(free, passed, gaps);
        piece.x = Plus(piece.x, before);
        piece.width = Plus(piece.width, MulDiv(free, passed += SpacesIn(piece), gaps) - before);
    }
    return pieces;
}

struct RtfPainter {
    WYSIWYG& context;
    const Rect area; // of the device

    int X(int x) const
    {
        return Plus(area.left, Truncated(x * context.GetScaleX() * unitsPerInch / context.GetLayoutDpi()));
    }
    int Down(int y) const { return Truncated(y * context.GetScaleY() * unitsPerInch / context.GetLayoutDpi()); }

    void DrawLine(const RtfLine& line) const
    {
        const std::vector<RtfPiece> pieces = Aligned(line);
        DalFont::Details underline; // one level for the whole line: the lowest
        for (const RtfPiece& piece : pieces)
            if (const auto& own = piece.layoutFont->GetDetails();
                piece.format.underline && own.underlinePosition <= underline.underlinePosition)
                underline = own;

        for (const RtfPiece& piece : pieces) {
            const int baseline = Plus(area.top, Down(Plus(line.top, std::int64_t(line.ascent) + piece.drop)));
            const int left = X(piece.x), right = X(Plus(piece.x, piece.width));
            if (!piece.text.empty()) DrawText(piece, {left, baseline}, Minus(right, left));
            if (!piece.format.underline) continue;
            const int thickness = std::max(Down(underline.underlineThickness), 1);
            const int top = Minus(baseline, std::int64_t(Down(underline.underlinePosition)) + thickness / 2);
            context.GetDevice().FillRect(
                {left, top, right, Plus(top, thickness)}, DalBrush::Solid(piece.format.GetTextColor()));
        }
    }

    void DrawText(const RtfPiece& piece, Point start, int width) const
    {
        Dal& device = context.GetDevice();
        const Color background = piece.format.GetBackground();
        context.SetFont(piece.font);
        device.SetTextColor(piece.format.GetTextColor());
        device.SetBkColor(background);
        device.SetBkMode(background == white ? BkMode::Transparent : BkMode::Opaque);
        context.DrawRunToWidth(start, piece.text, width);
    }
};

}

void PaintRichText(WYSIWYG& context, const Rect& area, const std::vector<RtfLine>& lines)
{
    Dal& device = context.GetDevice();
    const RtfPainter painter{context, context.ToDevice(area)};
    const int level = device.SaveDC();
    context.ClipText(painter.area);
    device.SetTextAlign({TextAlign::Left, TextAlign::Baseline});
    for (const RtfLine& line : lines) painter.DrawLine(line);
    device.RestoreDC(level);
}

}
