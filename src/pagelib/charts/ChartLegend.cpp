// The part of ChartBase that shares the room between the plot and the legend, and draws the legend.
#include "pagelib/charts/ChartBase.h"

namespace tyx {

using enum ChartProperties::LegendPosition;

ChartBase::Rooms ChartBase::SplitLegendArea(int above, int below) const
{
    const int position = data.legends.empty() ? NoLegend : look.legendPosition;
    const auto [d, e] = margin;
    const int edge = above > 0 || position == Top ? e : 2 * e;
    const Rect all{d, above + edge, size.width - d, size.height - below - e};
    const int side = size.width / 4, band = size.height / 4;

    if (position == NoLegend) return {all.Adjusted(0, 0, 0, e - edge), {}};
    if (position < NoLegend || position > Bottom) return {};
    if (position < Left)
        return {all.Adjusted(0, 0, -d / 2 - side, 0), {size.width - side + d / 2, all.top, all.right, all.bottom}};
    if (position < Top) return {{side, all.top, all.right, all.bottom}, {d, all.top, side - d, all.bottom}};
    if (position == Top) return {all.Adjusted(0, band, 0, 0), {d, above + e, all.right, above + band - e}};
    return {all.Adjusted(0, e - edge, 0, -band), {d, size.height - band + e, all.right, size.height - e}};
}

ChartBase::LegendLayout ChartBase::LayOutLegend(const Rect& room, const std::string& widest, int fontHeight) const
{
    LegendLayout layout{{look.legendStyle, fontHeight}};
    const TextMetrics metrics = layout.font.GetMetrics();
    const int count = int(data.legends.size()), textWidth = layout.font.GetWidth(widest);
    layout.rowHeight = metrics.height + metrics.externalLeading;
    if (IsLegendAtSide()) layout.box.width = MulDiv(6, room.Width(), 400) + fontHeight / 2 + fontHeight + textWidth;
    else {
        layout.columnWidth = std::max(textWidth + 2 * fontHeight, 1);
        layout.columns = std::clamp((room.Width() - fontHeight) / layout.columnWidth, 1, count);
        layout.box.width = layout.columns * layout.columnWidth + fontHeight;
    }
    const int frame =
        std::min(room.Width(), room.Height()) / 200 + 2 * metrics.internalLeading + metrics.externalLeading;
    layout.box.height = Plus(frame, std::int64_t((count - 1) / layout.columns + 1) * layout.rowHeight);
    return layout;
}

ChartBase::LegendLayout ChartBase::FitLegend(const Rect& room, const std::string& widest) const
{
    const int usual = IsLegendAtSide() ? (room.Height() - 2) / 7 * 3 / 15 : (room.Height() - 2) / 4 * 3 / 7;
    const int limit = room.Width() / (IsLegendAtSide() ? 1 : 3) - usual / 2 - usual;
    for (int height = FitFontHeight(look.legendStyle, usual, limit, usual * look.legendSize, widest);;
        height = height * 19 / 20) {
        const LegendLayout layout = LayOutLegend(room, widest, height);
        if (height == 0 || layout.box.height <= room.Height()) return layout;
    }
}

Rect ChartBase::PlaceLegend(Rooms& rooms, Size box) const
{
    const Rect& room = rooms.legend;
    const int position = look.legendPosition;
    const Size spare{room.Width() - box.width, room.Height() - box.height};
    Point offset;
    if (IsLegendAtSide()) {
        offset = {position < Left ? spare.width : 0, std::array{spare.height / 2, 0, spare.height}[position % 3]};
        if (position < Left) rooms.chart.right += spare.width;
        else rooms.chart.left -= spare.width;
    } else {
        offset = {spare.width / 2, position == Bottom ? spare.height : 0};
        if (position == Bottom) rooms.chart.bottom += spare.height;
        else rooms.chart.top -= spare.height;
    }
    return Rect{0, 0, box.width, box.height}.Moved(room.left + offset.x, room.top + offset.y);
}

Rect ChartBase::DrawLegend(Rooms& rooms)
{
    const int least = std::min(rooms.legend.Width(), rooms.legend.Height());
    if (least <= 1) return {};
    const std::vector<std::string> texts = BuildLegendTexts();
    const LegendLayout layout = FitLegend(rooms.legend, WidestOf(look.legendStyle, texts));
    if (!layout.font.font) return {};

    const Rect box = PlaceLegend(rooms, layout.box);
    if (look.legendBorderShown) {
        if (look.legendShadow) DrawShadow(box);
        canvas.SetPen(ChartPen(look.legendBorderStyle, least / 200, look.legendBorderColor));
        canvas.SetBrush(look.legendTransparent ? DalBrush::Hollow() : DalBrush::Solid(look.legendBackgroundColor));
        canvas.Rectangle(box.Adjusted(0, 0, 1, 1));
    }
    const TextMetrics metrics = layout.font.GetMetrics();
    const int fontHeight = layout.font.GetHeight();
    const int left = box.left + (IsLegendAtSide() ? MulDiv(3, rooms.legend.Width(), 400) : fontHeight / 2);
    const int top = box.top + least / 400 + metrics.internalLeading + metrics.externalLeading;
    for (int i = 0; i < std::ssize(texts); ++i) {
        const Point key{left + i % layout.columns * layout.columnWidth, top + i / layout.columns * layout.rowHeight};
        DrawLegendKey(key, metrics.height, data.rows[i]);
        const Point text{key.x + fontHeight, key.y + metrics.externalLeading / 2};
        canvas.Text(layout.font, texts[i], text, ChartCanvas::Begin, ChartCanvas::Begin);
    }
    return box;
}

void ChartBase::DrawLegendKey(Point corner, int keySize, const ChartRow& row)
{
    const int from = keySize / 3, to = MulDiv(2, keySize, 3);
    canvas.SetPen({PenStyle::Solid, 1, row.color});
    canvas.SetBrush(row);
    canvas.Rectangle(Rect{from, from, to, to}.Moved(corner.x, corner.y));
}

}
