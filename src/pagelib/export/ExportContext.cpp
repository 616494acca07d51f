#include "pagelib/export/ExportContext.h"
#include "pagelib/devices/DalWin.h"
#include "pagelib/devices/pictures/OffscreenDib.h"
#include "pagelib/export/PageLoop.h"
#include <QPainter>

namespace tyx {

CExportContext::CExportContext(RfwStream& stream, DocData& document, double scale)
    : stream(stream),
      document(document),
      scale(scale),
      formatter(&document, measuringDevice, {.mode = WYSIWYG::Mode::Export})
{
    formatter.SetScale(scale, document.exportOptions.pictureResolution, document.exportOptions.pictureResolution);
}

TyxError CExportContext::ExportPageRange(PageRange range)
{
    BeginDocument();
    if (!GoesOn()) return status;
    status = ForEachPage(document, range, [this](const TyxPage& page, bool isLast) {
        BeginPage(isLast);
        for (const auto& object : page.objects)
            if (GoesOn()) object->ExportTo(*this);
        if (GoesOn()) EndPage(isLast);
        return status;
    });
    if (GoesOn()) EndDocument();
    GoesOn();
    return status;
}

std::string CExportContext::RenderObjectToPng(const TyxObject& object)
{
    const Rect box = formatter.ToDevice(object.rect.Normalized());
    const int dpi = document.exportOptions.pictureResolution;
    const PictureExportSettings settings = document.state.pictureExport;
    const auto paint = [&](DalWin& device) {
        device.GetPainter().translate(-double(box.left), -double(box.top));
        WYSIWYG context(&document, device, {.mode = WYSIWYG::Mode::Bitmap});
        context.SetScale(scale, dpi, dpi);
        object.Draw(context);
    };
    const Size size{Plus(box.Width(), 1), Plus(box.Height(), 1)};
    const std::string png =
        PaintOffscreenDib(size, dpi, dpi, settings.colorDepth, paint).Reduced(settings.dither).Save(PictureType::Png);
    if (png.empty()) Fail(TyxError::PictureNotExported);
    return png;
}

void CExportContext::WriteLine(std::string_view line)
{
    stream.WriteText(line);
    stream.WriteText("\r\n");
}

bool CExportContext::GoesOn()
{
    if (status == TyxError::None && !stream.IsGood()) status = TyxError::WriteFailed;
    return status == TyxError::None;
}

}
