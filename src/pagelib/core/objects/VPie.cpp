#include "pagelib/core/objects/VPie.h"
#include "pagelib/core/DocData.h"
#include "pagelib/core/objects/ShapeTools.h"
#include <cmath>
#include <numbers>

namespace tyx {

constexpr double radiansPerTurn = 2 * std::numbers::pi;

VPie::VPie(const DocData& document, const Rect& requested, Angles angles)
    : Frame(document, requested, TyxObjectKind::Pie)
{
    SetAngles(angles);
    fill.color = document.state.fill.color;
}

VPie::VPie(const StreamContext& in)
    : Frame(in, TyxObjectKind::Pie), begin(in.ReadPoint(in.stream)), end(in.ReadPoint(in.stream))
{}

void VPie::SetAngles(Angles angles)
{
    begin = PointAt(angles.begin);
    end = PointAt(angles.end);
}

void VPie::Write(const StreamContext& out) const
{
    Frame::Write(out);
    out.stream.WritePoint(begin);
    out.stream.WritePoint(end);
}

void VPie::Paint(WYSIWYG& context) const
{
    if (!HasVisibleFrame()) return;
    const Rect box = context.ToDevice(GetOutlineRect()).Adjusted(0, 0, 1, 1);
    SelectOutline(context, pen);
    SelectFill(context, fill, box.TopLeft());
    context.GetDevice().Pie(box, context.ToDevice(end), context.ToDevice(begin)); // devices turn the other way
}

Point VPie::PointAt(int angle) const
{
    const double theta = (angle - 900.0) / 3600 * radiansPerTurn;
    const std::int64_t rx = rect.Width() / 2, ry = rect.Height() / 2;
    return {
        Plus(rect.left, Truncated(std::cos(theta) * rx) + rx), Plus(rect.top, Truncated(std::sin(theta) * ry) + ry)};
}

int VPie::AngleOf(Point point) const
{
    const double rx = rect.Width() / 2, ry = rect.Height() / 2;
    const double dx = point.x - rx - rect.left, dy = point.y - ry - rect.top;
    if (ry == 0) return 0;
    if (dx == 0) return dy > 0 ? 1800 : 0;
    return Truncated(std::atan(rx * dy / (ry * dx)) * 3600 / radiansPerTurn + (dx > 0 ? 900 : 2700) + 0.5);
}

}
