#include "pagelib/core/objects/Line.h"
#include "pagelib/core/DocData.h"
#include "pagelib/core/objects/PenRecord.h"
#include "pagelib/core/Wysiwyg.h"

namespace tyx {

Line::Line(const DocData& document, const Rect& requested)
    : TyxObject(TyxObjectKind::Line, document, requested),
      from(rect.TopLeft()),
      to(rect.BottomRight()),
      pen(document.state.pen)
{
    rect = rect.Normalized();
}

Line::Line(const StreamContext& in)
    : TyxObject(TyxObjectKind::Line, in), from(in.ReadPoint(in.stream)), to(in.ReadPoint(in.stream)), pen(ReadPen(in))
{}

void Line::Write(const StreamContext& out) const
{
    TyxObject::Write(out);
    out.stream.WritePoint(from);
    out.stream.WritePoint(to);
    WritePen(pen, out.stream);
}

void Line::Paint(WYSIWYG& context) const
{
    context.SelectPen(pen.color, pen.size, pen.style);
    context.GetDevice().MoveTo(context.ToDevice(from));
    context.GetDevice().LineTo(context.ToDevice(to));
}

}
