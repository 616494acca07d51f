#include "pagelib/core/objects/Bar2DBase.h"
#include "pagelib/core/DocData.h"
#include "pagelib/core/Wysiwyg.h"
#include "pagelib/devices/DalWin.h"
#include <QPainter>

namespace tyx {

Bar2DBase::Bar2DBase(TyxObjectKind kind, const DocData& document, const Rect& requested, std::string_view data)
    : Frame(document, requested, kind), alignment(document.state.bar2DAlignment), data(data)
{}

Bar2DBase::Bar2DBase(TyxObjectKind kind, const StreamContext& in)
    : Frame(in, kind), alignment(in.stream.ReadInt32()), data(in.stream.ReadString())
{}

void Bar2DBase::Write(const StreamContext& out) const
{
    Frame::Write(out);
    out.stream.WriteInt32(alignment);
    out.stream.WriteString(data);
}

TyxError Bar2DBase::Encode()
{
    auto [created, error] = CreateSymbol();
    symbol = std::move(created);
    if (error == BarcodeError::None) return TyxError::None;
    return error == BarcodeError::Failed ? TyxError::Failed : TyxError(int(TyxError::Barcode) + int(error));
}

Size Bar2DBase::GetSize(DocData& document, Size limit, int module) const
{
    const auto measured = symbol ? symbol->Measure(limit, module, document.GetRenderResolution()) : limit;
    if (!measured) document.lastError = TyxError::Failed;
    const Size size = measured.value_or(limit);
    return {Plus(size.width, 2 * GetInset()), Plus(size.height, 2 * GetInset())};
}

void Bar2DBase::Paint(WYSIWYG& context) const
{
    Frame::Paint(context);
    const Rect area = rect.Normalized().Grown(-GetInset());
    if (!symbol || !(DrawSymbol(context, area) || DrawStretched(context, area))) DrawSelectionFrame(context);
}

bool Bar2DBase::DrawSymbol(WYSIWYG& context, const Rect& area) const
{
    // Rounded, not cut: a rectangle of the size that was measured must not come out one unit short.
    const double scaleX = context.GetScaleX(), scaleY = context.GetScaleY();
    const Rect rounded = context.ToDevice(area.Moved(Truncated(0.5 / scaleX), Truncated(0.5 / scaleY)));
    return symbol->Draw(context.GetDevice(), rounded, alignment, {scaleX * unitsPerInch, scaleY * unitsPerInch});
}

/// A preview that is zoomed out too far for whole modules shrinks what it would show at its natural size.
bool Bar2DBase::DrawStretched(WYSIWYG& context, const Rect& area) const
{
    constexpr int dpi = 96;
    auto* screen = dynamic_cast<DalWin*>(&context.GetDevice());
    const Rect natural{0, 0, MulDiv(area.Width(), dpi, unitsPerInch), MulDiv(area.Height(), dpi, unitsPerInch)};
    if (!screen || context.IsPrintingOrExporting() || natural.right <= 0 || natural.bottom <= 0) return false;

    const Rect shown = context.ToDevice(area);
    QPainter& painter = screen->GetPainter();
    painter.save();
    painter.translate(shown.left, shown.top);
    painter.scale(double(shown.Width()) / natural.right, double(shown.Height()) / natural.bottom);
    const bool fits = symbol->Draw(*screen, natural, alignment, {dpi, dpi});
    painter.restore();
    return fits;
}

}
