#include "pagelib/charts/ChartBase.h"

namespace tyx {

using enum ChartCanvas::Side;

ChartBase::ChartBase(const ChartScene& scene)
    : ChartScene(scene),
      size(canvas.GetSize()),
      margin{size.width / 70 + 1, size.height / 70 + 1},
      shadowDepth(MulDiv(4, std::min(size.width, size.height), 400) / 2)
{}

void ChartBase::Draw()
{
    const auto fitted = [&](const ChartTextStyle& style, const std::string& text, int start, double factor) {
        return ChartFont(style, FitFontHeight(style, start, size.width, start * factor, text));
    };
    const int plain = size.height / 15 + 1;
    const ChartFont title = fitted(look.titleStyle, look.title, plain, look.titleSize);
    const int titleHeight = title.GetHeight();
    const ChartFont subTitle =
        fitted(look.subTitleStyle, look.subTitle, titleHeight ? MulDiv(3, titleHeight, 4) : plain, look.subTitleSize);
    const ChartFont footNote =
        fitted(look.footNoteStyle, look.footNote, titleHeight ? titleHeight / 2 : plain, look.footNoteSize);

    const int titleBand = MulDiv(6, title.GetMetrics().height, 5);
    const int footNoteBand = footNote.font ? 2 * margin.y / 3 + footNote.GetMetrics().height : 0;
    Rooms rooms = SplitLegendArea(titleBand + MulDiv(6, subTitle.GetMetrics().height, 5), footNoteBand);

    canvas.FillBackground(look);
    const auto heading = [&](const ChartFont& font, const std::string& text, int below) {
        canvas.Text(font, text, {size.width / 2, margin.y + below + font.GetMetrics().externalLeading}, Middle, Begin);
    };
    heading(title, look.title, 0);
    heading(subTitle, look.subTitle, MulDiv(9, titleBand, 10));
    const Rect legend = DrawLegend(rooms);
    if (rooms.chart.Width() > 0 && rooms.chart.Height() > 0) DrawPlot(rooms.chart);
    const bool isAboveLegend = look.legendPosition == ChartProperties::Bottom && legend.Height() > 0;
    DrawFootNote(footNote, (isAboveLegend ? legend.top : size.height) - footNoteBand);
}

void ChartBase::DrawFootNote(ChartFont font, int top)
{
    if (look.footNotePosition < Begin || look.footNotePosition > End) return;
    if (look.oldStyleFootNote && footNoteLimit > 0)
        font = {look.footNoteStyle, std::min(font.GetHeight(), std::max(footNoteLimit - 1, 1))};
    const Point at{size.width * look.footNotePosition / 2, top + font.GetMetrics().externalLeading};
    canvas.Text(font, look.footNote, at, ChartCanvas::Side(look.footNotePosition), Begin);
}

// ---- What the types draw with

void ChartBase::DrawShadow(const Rect& rect, Point depth)
{
    constexpr Color grey = 0x4B4B4B;
    canvas.SetPen({PenStyle::Solid, 1, grey});
    canvas.SetBrush(DalBrush::Solid(grey));
    const auto [left, top, right, bottom] = rect;
    const int s = shadowDepth;
    if (depth == Point()) {
        canvas.Rectangle({left + s, bottom, right + s, bottom + s});
        return canvas.Rectangle({right, top + s, right + s, bottom});
    }
    const Rect corner{right + s, bottom + s, right + 2 * s, bottom + 2 * s}, back = corner.Moved(depth.x, depth.y);
    canvas.Rectangle({left, corner.top, corner.right, corner.bottom});
    canvas.Rectangle({back.left, top + depth.y, back.right, back.bottom});
    const Rect near = corner.Moved(-1, -1), far = back.Moved(-1, -1);
    canvas.Polygon({near.TopLeft(), near.BottomRight(), far.BottomRight(), far.TopLeft()});
}

void ChartBase::SetElementTools(const ChartRow& row, bool isShaded, int borderWidth)
{
    if (look.elementBorder) canvas.SetPen({PenStyle::Solid, borderWidth, black});
    else canvas.SetPen({PenStyle::Solid, 1, isShaded ? ShadeColour(row.color) : row.color});
    canvas.SetBrush(row, isShaded);
}

}
