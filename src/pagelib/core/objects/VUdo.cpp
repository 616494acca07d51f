#include "pagelib/core/objects/VUdo.h"
#include "pagelib/base/RfwMemoryStream.h"
#include "pagelib/core/DocData.h"
#include "pagelib/core/NativeHeader.h"
#include "pagelib/core/objects/ShapeTools.h"
#include "pagelib/devices/Application.h"
#include "pagelib/devices/DalWin.h"
#include "pagelib/devices/pictures/OffscreenDib.h"
#include <QGuiApplication>
#include <QPainter>
#include <utility>

namespace tyx {

VUdo::VUdo(const DocData& document, const Rect& requested, std::int32_t parameter)
    : Frame(document, requested, TyxObjectKind::Udo), parameter(parameter)
{
    cornerRadius = 0;
}

VUdo::VUdo(const StreamContext& in) : Frame(in, TyxObjectKind::Udo), parameter(in.stream.ReadInt32()) {}

void VUdo::Write(const StreamContext& out) const
{
    Frame::Write(out);
    out.stream.WriteInt32(parameter);
}

void VUdo::Paint(WYSIWYG& context) const
{
    Frame::Paint(context);
    DocData* document = context.GetDocument();
    if (!document || !document->host.IsListening()) DrawSelectionFrame(context);
    else if (context.GetDevice().GetDeviceType() == DalDeviceType::Win) LetHostPaint(context, *document);
    else PaintAsBitmap(context, *document);
}

void VUdo::LetHostPaint(WYSIWYG& context, DocData& document) const
{
    EnsureApplication(); // the host may write text
    auto& device = static_cast<DalWin&>(context.GetDevice());
    SelectOutline(context, pen);
    const Rect inside = context.InsidePen(context.ToDevice(rect));
    const int level = device.SaveDC();
    device.IntersectClipRect(inside.Adjusted(0, 0, 1, 1));
    device.GetPainter().setFont(QGuiApplication::font()); // it has none when it is older than the application object
    const UdoPaint outer = std::exchange(document.udoPaint,
        {parameter,
            &device.GetPainter(),
            inside,
            context.IsPrinting(),
            int(context.GetMode()),
            device.GetDpiX(),
            device.GetDpiY()});
    const int page = document.layout.GetPageNumber();
    document.host.Send(TyxHostMessage::UdoPaint);
    if (context.IsPrintingOrExporting()) document.layout.GotoPage(page); // whose next objects follow
    document.udoPaint = outer;
    device.RestoreDC(level);
}

// A PDF asks for the bitmap after its last page, when this object may be gone: it gets a copy, made from the record.
void VUdo::PaintAsBitmap(WYSIWYG& context, DocData& document) const
{
    RfwMemoryStream record;
    const StreamContext stream{{NativeHeader::currentVersion, NativeHeader::currentLevel}, record, document};
    Write(stream);
    record.SeekSet(sizeof kind);
    const auto copy = std::make_shared<VUdo>(stream);
    copy->rect = {0, 0, rect.Normalized().Width(), rect.Normalized().Height()};

    const int dpi = document.exportOptions.pictureResolution;
    const Size size{MulDiv(copy->rect.right, dpi, unitsPerInch), MulDiv(copy->rect.bottom, dpi, unitsPerInch)};
    const WYSIWYG::Setup onPaper{.printing = true, .onPaper = true, .inColor = context.PrintsGradients()};
    const WYSIWYG::Setup setup = context.IsOnPaper() ? onPaper : WYSIWYG::Setup{.mode = WYSIWYG::Mode::Bitmap};
    context.GetDevice().DrawBitmap(context.ToDevice(rect.Normalized()), [=, &document] {
        return PaintOffscreenDib(size, dpi, dpi, 24, [&](DalWin& device) {
            WYSIWYG offscreen(&document, device, setup);
            copy->Draw(offscreen);
        });
    });
}

}
