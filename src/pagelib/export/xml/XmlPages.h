#pragma once
#include "pagelib/export/xml/XmlFields.h"

/// The attributes of DOC and of Page that are both written and read.
namespace tyx {

constexpr std::pair<std::string_view, double> xmlUnits[] = {
    {"CM", unitsPerCentimetre}, {"INCH", unitsPerInch}, {"MM10", 1000}};

template <class Io> void TransferSettings(const Io& io, Subject<Io, DocSettings>& settings)
{
    using namespace xmlform;
    io.Edges("DefaultOut", settings.outRect);
    io.Attribute("DefaultPageWidth", Length{settings.pageSize.width});
    io.Attribute("DefaultPageHeight", Length{settings.pageSize.height});
    io.Attribute("GradientPrintMode", settings.gradientPrint);
    io.Attribute("GradientSolidColor", Hex{settings.gradientPrintColor});
    io.Attribute("PreviewCtrl", settings.previewControl);
    io.Attribute("PageScrollerTracking", settings.pageScrollerTracking);
    io.Attribute("PreviewWithScrollers", settings.previewWithScrollers);
    io.Attribute("PaperView", settings.paperView);
    io.Attribute("PrintPosMode", settings.printPositionMode);
    io.Attribute("PrintOffsetX", Length{settings.printOffset.x});
    io.Attribute("PrintOffsetY", Length{settings.printOffset.y});
}

template <class Io> void TransferPage(const Io& io, Subject<Io, TyxPage>& page)
{
    using namespace xmlform;
    io.Edges("OutRect", page.outRect);
    if constexpr (Io::reads)
        page.lastPosition = {page.outRect.left, page.outRect.top, page.outRect.right, page.outRect.top};
    io.Edges("LastPos", page.lastPosition);
    io.Attribute("Width", Length{page.size.width});
    io.Attribute("Height", Length{page.size.height});
    io.Attribute("PageBin", page.paperBin);
    io.Attribute("Landscape", page.landscape);
}

}
