#include "pagelib/core/objects/PolyLine.h"
#include "pagelib/core/DocData.h"
#include "pagelib/core/objects/PenRecord.h"
#include "pagelib/core/Wysiwyg.h"

namespace tyx {

static bool IsSeparator(Point point) { return point.x < 0; }

PolyLine::PolyLine(const DocData& document, int capacity, TyxObjectKind kind)
    : TyxObject(kind, document, {}), pen(document.state.pen), capacity(std::max(capacity, 0))
{
    flags = 0; // the host sets them through the handle
}

PolyLine::PolyLine(const StreamContext& in, TyxObjectKind kind)
    : TyxObject(kind, in), pen(ReadPen(in)), capacity(in.stream.ReadInt32())
{
    const int count = in.stream.ReadInt32();
    if (count < 0 || count > capacity) in.stream.SetGood(false);
    while (std::ssize(points) < count && in.stream.IsGood()) points.push_back(in.ReadPoint(in.stream));
}

void PolyLine::AddPoint(Point point)
{
    if (std::ssize(points) >= capacity) return;
    if (IsSeparator(point) && (points.empty() || IsSeparator(points.back()))) return;
    if (points.empty()) rect = {point.x, point.y, point.x, point.y};
    if (!IsSeparator(point))
        rect = {std::min(rect.left, point.x),
            std::min(rect.top, point.y),
            std::max(rect.right, point.x),
            std::max(rect.bottom, point.y)};
    points.push_back(point);
}

std::vector<std::span<const Point>> PolyLine::GetRuns() const
{
    std::vector<std::span<const Point>> runs;
    for (auto end = points.begin(); end != points.end();) {
        const auto begin = std::find_if_not(end, points.end(), IsSeparator);
        end = std::find_if(begin, points.end(), IsSeparator);
        if (begin != end) runs.emplace_back(begin, end);
    }
    return runs;
}

void PolyLine::Write(const StreamContext& out) const
{
    TyxObject::Write(out);
    WritePen(pen, out.stream);
    out.stream.WriteInt32(capacity);
    out.stream.WriteInt32(int(points.size()));
    for (const Point point : points) out.stream.WritePoint(point);
}

void PolyLine::Paint(WYSIWYG& context) const
{
    for (const auto& run : GetDeviceRuns(context)) {
        context.SelectPen(pen.color, pen.size, pen.style);
        context.GetDevice().MoveTo(run.front());
        for (const Point point : std::span(run).subspan(1)) context.GetDevice().LineTo(point);
    }
}

std::vector<std::vector<Point>> PolyLine::GetDeviceRuns(const WYSIWYG& context) const
{
    std::vector<std::vector<Point>> runs;
    for (const auto& run : GetRuns()) {
        if (run.size() < 2) continue;
        runs.emplace_back();
        for (const Point point : run) runs.back().push_back(context.ToDevice(point));
    }
    return runs;
}

}
