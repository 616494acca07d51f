#include "pagelib/core/objects/VChart.h"
#include "pagelib/core/DocData.h"
#include "pagelib/core/objects/ShapeTools.h"

namespace tyx {

VChart::VChart(const DocData& document, const Rect& requested, std::shared_ptr<const ChartData> data, ChartType type)
    : Frame(document, requested, TyxObjectKind::Chart),
      type(type),
      data(std::move(data)),
      properties(document.state.chart)
{
    const DrawingState& state = document.state;
    cornerRadius = 0;
    properties.SetTextColor(state.textColor);
    properties.SetCharset(state.charset == symbolCharset ? state.charsetBeforeSymbols : state.charset);
    properties.elementBorder |= Has3DBars(type);
}

VChart::VChart(const StreamContext& in)
    : Frame(in, TyxObjectKind::Chart),
      type(ChartType(in.stream.ReadInt32())),
      data(std::make_shared<ChartData>(in.stream)),
      properties(in.stream, in.version)
{
    properties.elementBorder |= Has3DBars(type);
}

void VChart::Write(const StreamContext& out) const
{
    Frame::Write(out);
    out.stream.WriteInt32(int(type));
    data->WriteToStream(out.stream);
    properties.WriteToStream(out.stream);
}

void VChart::Paint(WYSIWYG& context) const
{
    Frame::Paint(context);
    SelectOutline(context, pen);
    const Rect area = context.InsidePen(context.ToDevice(rect.Normalized()));
    Dal& device = context.GetDevice();
    if (CanBeDrawn()) return DrawChart(type, *data, properties, device, area);
    if (pen.size == 0) context.SelectPen(black, 0, 0);
    device.Polyline(std::array{area.TopLeft(), area.BottomRight()});
    device.Polyline(std::array{Point{area.left, area.bottom}, Point{area.right, area.top}});
}

}
