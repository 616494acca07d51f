#include "pagelib/core/NativeHeader.h"
#include "pagelib/core/objects/Bar2DBase.h"
#include "pagelib/core/objects/Barcode.h"
#include "pagelib/core/objects/Line.h"
#include "pagelib/core/objects/VChart.h"
#include "pagelib/core/objects/VEllipse.h"
#include "pagelib/core/objects/VPie.h"
#include "pagelib/core/objects/VPolygon.h"
#include "pagelib/core/objects/VRTF.h"
#include "pagelib/core/objects/VUdo.h"
#include "pagelib/export/ExportContext.h"
#include "pagelib/export/PageLoop.h"
#include "pagelib/export/xml/XmlFormat.h"
#include "pagelib/export/xml/XmlObjects.h"
#include "pagelib/export/xml/XmlPages.h"
#include "pagelib/export/xml/XmlPictures.h"

namespace tyx {

namespace {

CCompactXMLNode& BeginTree(CCompactXMLDocument& tree)
{
    tree.AppendDeclaration();
    tree.AppendComment("Created by the TYX page library");
    return tree.AppendElement("TYX").AppendElement("DOC");
}

/// Writes every object, hidden or not. Memory holds the header with its pictures, and one page at a time.
class CExportContextXML final : public CExportContext {
public:
    using CExportContext::CExportContext;

    TyxError Export(PageRange range)
    {
        // Their dictionary stands before the pages.
        const auto storePictures = [this](const TyxPage& stored, bool) { return pictures.StoreThoseOf(stored); };
        const TyxError error = ForEachPage(document, range, storePictures, Progress::Hidden);
        return error == TyxError::None ? ExportPageRange(range) : error;
    }

private:
    static constexpr std::string_view endTags = "</DOC>\n</TYX>\n";

    void BeginDocument() override
    {
        const auto unit =
            std::ranges::find(xmlUnits, document.unitFactor, &std::pair<std::string_view, double>::second);
        const XmlFieldWriter out{header, document, pictures};
        out.Attribute("Version", NativeHeader::currentVersion);
        out.Attribute("SubVersion", NativeHeader::currentLevel);
        out.Attribute("PageCount", document.layout.GetPageCount());
        out.Attribute("Unit", unit != std::end(xmlUnits) ? unit->first : "Unknown");
        out.Attribute("Factor", document.unitFactor);
        out.Attribute("ExportNonPrintable", document.exportOptions.nonPrintableObjects);
        out.Attribute("ClassicRenderer", document.coarseRendering);
        TransferSettings(out, document.settings);
        const std::string xml = tree.Serialize();
        stream.Write(xml.data(), xml.size() - endTags.size());
    }

    void BeginPage(bool) override
    {
        page = &pageTree.emplace().AppendElement("Page");
        const XmlFieldWriter out{*page, document, pictures};
        out.Attribute("Number", ++pageCount);
        TransferPage(out, document.layout.GetPage());
    }

    void EndPage(bool) override { stream.WriteText(page->Serialize()); }

    void EndDocument() override
    {
        stream.WriteText(endTags);
        pictures.Keep();
    }

    void ExportObject(const TyxObject& object) override { WriteXmlObject({*page, document, pictures}, object); }

    void ExportChart(const VChart& chart) override { ExportObject(chart); }
    void ExportRichText(const VRTF& text) override { ExportObject(text); }
    void ExportBarcode2D(const Bar2DBase& symbol) override { ExportObject(symbol); }
    void ExportBarcode(const Barcode& barcode) override { ExportObject(barcode); }
    void ExportUdo(const VUdo& udo) override { ExportObject(udo); }
    void ExportPicture(const CTyxPicture& picture) override { ExportObject(picture); }
    void ExportText(const Text& text) override { ExportObject(text); }
    void ExportPie(const VPie& pie) override { ExportObject(pie); }
    void ExportEllipse(const VEllipse& ellipse) override { ExportObject(ellipse); }
    void ExportFrame(const Frame& frame) override { ExportObject(frame); }
    void ExportPolygon(const VPolygon& polygon) override { ExportObject(polygon); }
    void ExportPolyLine(const PolyLine& line) override { ExportObject(line); }
    void ExportLine(const Line& line) override { ExportObject(line); }

    CCompactXMLDocument tree;
    CCompactXMLNode& header = BeginTree(tree);
    XmlPictureWriter pictures{stream, header.AppendElement("FileDictionary"), document.exportOptions};
    std::optional<CCompactXMLDocument> pageTree;
    CCompactXMLNode* page = nullptr;
    int pageCount = 0;
};

}

TyxError WriteXml(DocData& document, RfwStream& target, PageRange range)
{
    return CExportContextXML(target, document).Export(range);
}

}
