#include "pagelib/export/PageLoop.h"
#include "pagelib/export/xml/XmlFormat.h"
#include "pagelib/export/xml/XmlObjects.h"
#include "pagelib/export/xml/XmlPages.h"
#include "pagelib/export/xml/XmlPictures.h"
#include <cmath>

namespace tyx {

namespace {

constexpr std::int64_t freeChartCells = 1 << 20; // and one for each byte of the file

double ReadUnitFactor(const XmlFieldReader& header)
{
    std::string unit;
    header.Attribute("Unit", unit);
    for (const auto& [name, factor] : xmlUnits)
        if (unit == name) return factor;
    double factor = unitsPerCentimetre;
    header.Attribute("Factor", factor);
    return factor;
}

/// In the order of their numbers, of which any may be missing.
std::map<int, const CCompactXMLNode*> FindPages(const XmlFieldReader& header, PageRange range)
{
    std::map<int, const CCompactXMLNode*> pages;
    int count = 0;
    for (auto* page = header.element.FindChild("Page"); page; page = page->FindNext(), ++count)
        if (int number = 0; header.On(*page).Attribute("Number", number) && number > 0) pages.emplace(number, page);
    header.Attribute("PageCount", count);
    range = ClampPageRange(range, count);
    std::erase_if(pages, [&](const auto& page) { return page.first < range.from || page.first > range.to; });
    return pages;
}

TyxPage ReadPage(const XmlFieldReader& in)
{
    const DocData& document = in.source.document;
    TyxPage page;
    page.size = document.settings.pageSize;
    page.outRect = document.settings.outRect;
    page.paperBin = document.paperBin;
    TransferPage(in, page);
    page.SetPaperBin(page.paperBin);
    in.ForEachElement([&](const XmlFieldReader& group) {
        group.ForEachElement([&](const XmlFieldReader& element) {
            if (auto object = ReadXmlObject(element)) page.objects.push_back(std::move(object));
        });
    });
    return page;
}

/// The document is changed only when all its new pages are made.
TyxError ReadDocument(const XmlFieldReader& header, PageRange range)
{
    XmlSource& source = header.source;
    source.unitFactor = ReadUnitFactor(header);
    if (!std::isfinite(source.unitFactor) || source.unitFactor <= 0) return TyxError::BadFormat;
    std::vector<TyxPage> pages;
    for (const auto& [number, page] : FindPages(header, range)) pages.push_back(ReadPage(header.On(*page)));
    if (pages.empty()) return TyxError::BadFormat;
    if (source.isImpossible) return TyxError::ReadFailed;

    DocData& document = source.document;
    const TyxError error = TakePages(document, int(pages.size()), [&](int index) { return std::move(pages[index]); });
    if (error != TyxError::None) return error;
    DocSettings settings = document.settings;
    TransferSettings(header, settings);
    document.TakeSettings(settings);
    document.unitFactor = source.unitFactor;
    return document.lastError;
}

}

TyxError ReadXmlPageRange(DocData& document, RfwStream& stream, PageRange range)
{
    if (stream.GetSize() == 0) return TyxError::CannotOpen;
    std::string text(stream.GetSize(), '\0');
    stream.SeekSet(0);
    stream.Read(text.data(), text.size());
    if (!stream.IsGood()) return TyxError::ReadFailed;

    CCompactXMLDocument tree;
    const CCompactXMLNode* header = tree.Parse(std::move(text)) == XmlError::None ? tree.FindElement("DOC") : nullptr;
    if (!header) return TyxError::BadFormat;
    XmlPictureReader pictures(tree.FindElement("FileDictionary"));
    XmlSource source{document, pictures, stream.GetName(), stream.GetSize() + freeChartCells};
    return ReadDocument({*header, source}, range);
}

}
