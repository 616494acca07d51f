#include "pagelib/core/objects/Frame.h"
#include "pagelib/core/DocData.h"
#include "pagelib/core/objects/PenRecord.h"
#include "pagelib/core/objects/ShapeTools.h"

namespace tyx {

Frame::Frame(const DocData& document, const Rect& requested, TyxObjectKind kind)
    : TyxObject(kind, document, requested),
      pen(document.state.pen),
      fill(document.state.fill),
      id(document.nextObjectId)
{
    const Gradient& gradient = document.state.gradient;
    if (fill.IsGradient()) fill = {fill.mode, gradient.startColor, Fill::noHatch, gradient.endColor};
    middleColor = gradient.middleColor;
    middle = gradient.middle;
    gradientRotation = gradient.rotation;
    cornerRadius = document.state.cornerRadius;
}

Frame::Frame(const StreamContext& in, TyxObjectKind kind) : TyxObject(kind, in), pen(ReadPen(in))
{
    RfwStream& stream = in.stream;
    fill.color = stream.ReadInt32();
    fill.mode = BkgMode(stream.ReadByte());
    SetStyle(stream.ReadByte());
    fill.hatchStyle = std::int8_t(stream.ReadByte());
    fill.hatchColor = stream.ReadInt32();
    if (in.version >= 1 && in.level >= 3000) id = stream.ReadInt32();
    if (in.version < 4) return;
    cornerRadius = stream.ReadInt32();
    middleColor = stream.ReadInt32();
    middle = stream.ReadByte();
}

bool Frame::HasVisibleFrame() const
{
    return pen.size != 0 || fill.mode != BkgMode::Transparent || fill.hatchStyle != Fill::noHatch;
}

void Frame::SetStyle(std::uint8_t stored)
{
    penPlacement = stored & 15;
    gradientRotation = QuarterTurns((stored >> 4) * 900);
}

Rect Frame::GetBoundingRect() const
{
    const int beyond = penPlacement == Outside ? pen.size : penPlacement == Centered ? pen.size / 2 : 0;
    const int shadow = flags & Shadowed ? shadowOffset : 0;
    return rect.Normalized().Grown(beyond).Adjusted(0, 0, shadow, shadow);
}

void Frame::Write(const StreamContext& out) const
{
    TyxObject::Write(out);
    RfwStream& stream = out.stream;
    WritePen(pen, stream);
    stream.WriteInt32(fill.color);
    stream.WriteByte(std::uint8_t(fill.mode));
    stream.WriteByte(std::uint8_t(penPlacement | gradientRotation / 900 << 4));
    stream.WriteByte(fill.hatchStyle);
    stream.WriteInt32(fill.hatchColor);
    stream.WriteInt32(id);
    stream.WriteInt32(cornerRadius);
    stream.WriteInt32(middleColor);
    stream.WriteByte(middle);
}

void Frame::Paint(WYSIWYG& context) const
{
    if (!HasVisibleFrame()) return;
    Dal& device = context.GetDevice();
    const Rect box = context.ToDevice(GetOutlineRect());
    const int cornerWidth = Truncated(2.0 * cornerRadius * context.GetScaleX() + 0.5);
    const int cornerHeight = Truncated(2.0 * cornerRadius * context.GetScaleY() + 0.5);
    if (flags & Shadowed) {
        const Rect shadow = context.ToDevice(GetOutlineRect().Moved(shadowOffset, shadowOffset));
        SelectShadowTools(context);
        device.DrawRectShadow(box, shadow.Adjusted(0, 0, 1, 1), cornerWidth, cornerHeight);
    }
    const auto gradient = GetGradient(context, 8);
    if (gradient) device.FillRoundRectGradient(box, cornerWidth, cornerHeight, *gradient);
    SelectTools(context, box.TopLeft(), gradient.has_value());
    // An outline leaves out its last pixels. On a screen, that would double the line between two cells.
    const bool isOnScreen = device.GetDeviceType() == DalDeviceType::Win && !context.IsPrintingOrExporting();
    device.RoundRect(isOnScreen && pen.size != 0 ? box.Adjusted(0, 0, 1, 1) : box, cornerWidth, cornerHeight);
}

Rect Frame::GetOutlineRect() const
{
    return pen.size != 0 && penPlacement == Outside ? rect.Grown(std::max(pen.size / 2, 1)) : rect;
}

void Frame::SelectShadowTools(WYSIWYG& context) const
{
    constexpr Color grey = 0xC0C0C0;
    SelectOutline(context, {pen.size, pen.style, grey});
    context.SelectBrush(grey);
}

std::optional<DalGradient> Frame::GetGradient(const WYSIWYG& context, int leastColorDepth) const
{
    if (!fill.IsGradient()) return std::nullopt;
    if (const DocData* document = context.GetDocument()) {
        if (context.IsPrinting() && !context.PrintsGradients()) return std::nullopt;
        if (context.GetMode() == WYSIWYG::Mode::Bitmap && document->state.pictureExport.colorDepth < leastColorDepth)
            return std::nullopt;
    }
    return DalGradient{fill.color, middleColor, fill.hatchColor, middle, gradientRotation, GradientMode(fill.mode)};
}

void Frame::SelectTools(WYSIWYG& context, Point origin, bool hasGradient) const
{
    if (!fill.IsGradient()) SelectFill(context, fill, origin);
    else if (hasGradient) context.SelectBrush(white, true);
    else context.SelectBrush(context.GetDocument()->settings.gradientPrintColor);
    SelectOutline(context, pen);
}

}
