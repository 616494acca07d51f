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
    status = ForEachPage(document, range, [this](const TyxPage&, bool isLast) {
        BeginPage(isLast);
        // Looked up for each object: the one before may have let the host change the page.
        const auto objects = [this]() -> auto& { return document.layout.GetPage().objects; };
        for (std::size_t k = 0; GoesOn() && k < objects().size(); ++k) objects()[k]->ExportTo(*this);
        if (GoesOn()) EndPage(isLast);
        return status;
    });
    if (GoesOn()) EndDocument();
    GoesOn();
    return status;
}

bool CExportContext::IsShown(const TyxObject& object) const
{
    const Size paper = document.layout.GetPage().size;
    return object.IsVisible(formatter) && object.GetBoundingRect().Touches({0, 0, paper.width, paper.height});
}

std::string CExportContext::RenderObjectToPng(const TyxObject& object)
{
    const Rect box = formatter.ToDevice(GetRenderedRect(object));
    const int dpi = document.exportOptions.pictureResolution;
    const PictureExportSettings settings = document.state.pictureExport;
    const auto paint = [&](DalWin& device) {
        device.GetPainter().translate(-double(box.left), -double(box.top));
        WYSIWYG context(&document, device, {.mode = WYSIWYG::Mode::Bitmap});
        context.SetScale(scale, dpi, dpi);
        object.Draw(context);
    };
    const Size size{Plus(box.Width(), 1), Plus(box.Height(), 1)};
    const int depth = settings.colorDepth;
    const bool keepsColors = (depth == 24 || depth == 32) && !Bitmap::Reduces(settings.dither, depth);
    const Bitmap bitmap = keepsColors ? PaintTransparentDib(size, dpi, paint)
                                      : PaintOffscreenDib(size, dpi, dpi, depth, paint).Reduced(settings.dither);
    const std::string png = bitmap.Save(PictureType::Png);
    if (png.empty()) Fail(TyxError::PictureNotExported);
    return png;
}

Rect CExportContext::GetRenderedRect(const TyxObject& object) const
{
    constexpr int hairline = 2000;
    const Rect rect = object.GetBoundingRect().Normalized();
    const auto missing = [](int side) { return std::max(hairline - side, 0) / 2; };
    const Size paper = document.layout.GetPage().size;
    return rect.Adjusted(-missing(rect.Width()), -missing(rect.Height()), missing(rect.Width()), missing(rect.Height()))
        .Within(Rect{0, 0, paper.width, paper.height}.Grown(hairline));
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
