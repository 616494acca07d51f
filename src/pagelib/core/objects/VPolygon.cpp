#include "pagelib/core/objects/VPolygon.h"
#include "pagelib/core/DocData.h"
#include "pagelib/core/objects/ShapeTools.h"

namespace tyx {

VPolygon::VPolygon(const DocData& document, int capacity)
    : PolyLine(document, capacity, TyxObjectKind::Polygon), fill(document.state.fill)
{}

VPolygon::VPolygon(const StreamContext& in) : PolyLine(in, TyxObjectKind::Polygon)
{
    fill.color = in.stream.ReadInt32();
    fill.mode = BkgMode(in.stream.ReadByte());
    fill.hatchStyle = std::int8_t(in.stream.ReadByte());
    fill.hatchColor = in.stream.ReadInt32();
}

void VPolygon::Write(const StreamContext& out) const
{
    PolyLine::Write(out);
    out.stream.WriteInt32(fill.color);
    out.stream.WriteByte(std::uint8_t(fill.mode));
    out.stream.WriteByte(fill.hatchStyle);
    out.stream.WriteInt32(fill.hatchColor);
}

void VPolygon::Paint(WYSIWYG& context) const
{
    for (const auto& run : GetDeviceRuns(context)) {
        SelectOutline(context, pen);
        SelectFill(context, fill, context.ToDevice(rect.TopLeft()));
        context.GetDevice().Polygon(run);
    }
}

}
