#include "pagelib/core/objects/TyxObject.h"
#include "pagelib/core/DocData.h"
#include "pagelib/core/Wysiwyg.h"

namespace tyx {

TyxObject::TyxObject(TyxObjectKind kind, const DocData& document, const Rect& requested)
    : kind(kind), rect(document.layout.GetPage().Resolve(requested)), flags(document.state.flags)
{}

TyxObject::TyxObject(TyxObjectKind kind, const StreamContext& in) : kind(kind), rect(in.ReadRect(in.stream))
{
    if (in.version >= 1) flags = in.stream.ReadInt32();
}

bool TyxObject::IsVisible(const WYSIWYG& context) const
{
    if (!context.IsPrintingOrExporting()) return !(flags & NotViewable);
    return !(flags & NotPrintable) || !context.HonoursNotPrinted();
}

bool TyxObject::Draw(WYSIWYG& context, const Rect* clip) const
{
    if (!IsVisible(context)) return true;
    if (clip && !GetBoundingRect().Touches(*clip)) return false;
    Paint(context);
    return true;
}

void TyxObject::DrawSelectionFrame(WYSIWYG& context) const
{
    Dal& device = context.GetDevice();
    const auto [left, top, right, bottom] = context.ToDevice(rect);
    const DalPen before = device.GetState().pen;
    device.SelectPen({});
    device.MoveTo({left, top});
    for (const Point corner : {Point{right, top}, {right, bottom}, {left, bottom}, {left, top}}) device.LineTo(corner);
    device.LineTo({Plus(right, 1), Plus(bottom, 1)}); // a line leaves its last point out
    device.MoveTo({right, top});
    device.LineTo({Minus(left, 1), Plus(bottom, 1)});
    device.SelectPen(before);
}

void TyxObject::Write(const StreamContext& out) const
{
    out.stream.WriteByte(std::uint8_t(kind));
    out.stream.WriteRect(rect);
    out.stream.WriteInt32(flags);
}

}
