#include "pagelib/export/ExportContext.h"
#include "pagelib/export/PageLoop.h"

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
