#include "pagelib/export/HtmlFormat.h"
#include "pagelib/core/objects/Bar2DBase.h"
#include "pagelib/core/objects/Barcode.h"
#include "pagelib/core/objects/Line.h"
#include "pagelib/core/objects/TyxPicture.h"
#include "pagelib/core/objects/VChart.h"
#include "pagelib/core/objects/VEllipse.h"
#include "pagelib/core/objects/VPie.h"
#include "pagelib/core/objects/VPolygon.h"
#include "pagelib/core/objects/VRTF.h"
#include "pagelib/core/objects/VUdo.h"
#include "pagelib/export/ExportContext.h"
#include "pagelib/export/HtmlText.h"
#include "pagelib/export/Markup.h"
#include "pagelib/export/PictureFolder.h"
#include "pagelib/export/TextLines.h"
#include "pagelib/export/xml/XmlValues.h"
#include <filesystem>

namespace tyx {

namespace {

constexpr PictureType browserTypes[] = {PictureType::Gif, PictureType::Jpeg, PictureType::Png};

std::string DataAddress(const PictureFile& picture)
{
    const std::string_view type = picture.type == PictureType::Jpeg ? "jpeg" : picture.GetExtension().substr(1);
    std::string address = std::string("data:image/").append(type) + ";base64," + Base64Encode(picture.bytes);
    std::erase(address, '\n');
    return address;
}

bool HasPlainBackground(const Frame& frame)
{
    return frame.fill.mode <= BkgMode::Transparent && frame.fill.hatchStyle < 0;
}

class CExportContextHTML : public CExportContext {
public:
    CExportContextHTML(RfwStream& stream, DocData& document)
        : CExportContext(stream, document, document.exportOptions.html.scale),
          options(document.exportOptions.html),
          folder(stream)
    {}

private:
    void BeginDocument() override;
    void BeginPage(bool isLast) override;
    void EndPage(bool isLast) override;
    void EndDocument() override;

    void ExportLine(const Line& line) override { WriteObjectAsPicture(line, "line"); }
    void ExportPolyLine(const PolyLine& line) override { WriteObjectAsPicture(line, "polyline"); }
    void ExportPolygon(const VPolygon& polygon) override { WriteObjectAsPicture(polygon, "polygon"); }
    void ExportEllipse(const VEllipse& ellipse) override { WriteObjectAsPicture(ellipse, "ellipse"); }
    void ExportPie(const VPie& pie) override { WriteObjectAsPicture(pie, "pie"); }
    void ExportChart(const VChart& chart) override { WriteObjectAsPicture(chart, "chart"); }
    void ExportUdo(const VUdo& object) override { WriteObjectAsPicture(object, "object"); }
    void ExportBarcode2D(const Bar2DBase& symbol) override { WriteObjectAsPicture(symbol, MarkupText(symbol.data)); }
    void ExportBarcode(const Barcode& barcode) override;
    void ExportFrame(const Frame& frame) override;
    void ExportText(const Text& text) override;
    void ExportRichText(const VRTF& text) override;
    void ExportPicture(const CTyxPicture& picture) override;
    void ExportObject(const TyxObject&) override {}

    void WriteMeta(std::string_view name, std::string_view content);
    void WriteObjectAsPicture(const TyxObject& object, std::string_view alternative);
    void WriteImage(std::string_view alternative, std::string_view address, const CssStyle& style);
    void Write(std::initializer_list<std::string_view> piecesOfLine);
    std::string BrokenIntoLines(const Text& text);

    // The address of a picture; none when it is left out.
    std::string AddressOf(const CTyxPicture& picture);
    std::string Store(const PictureFile& picture);
    std::string AddressOfFile(const std::filesystem::path& file) const;

    const HtmlOptions options;
    PictureFolder folder;
    WrittenPictures pictures;
    TextLines textLines{formatter.GetLayoutDpi()};
    std::string line;
};

// ---- The document

void CExportContextHTML::BeginDocument()
{
    const PdfSettings& texts = document.exportOptions.pdf;
    const std::tm now = LocalTime();
    char time[26];
    WriteLine(R"(<?xml version="1.0" encoding="UTF-8"?>)");
    WriteLine(R"(<!DOCTYPE html PUBLIC "-//W3C//DTD XHTML 1.0 Strict//EN" )"
              R"("http://www.w3.org/TR/xhtml1/DTD/xhtml1-strict.dtd">)");
    WriteLine("<!-- Created by the TYX page library");
    Write({"     on ", asctime_r(&now, time) ? time : "", "-->"});
    WriteLine(R"(<html xmlns="http://www.w3.org/1999/xhtml">)");
    WriteLine("<head>");
    Write({"<title>", HtmlEscape(MarkupText(texts.title)), "</title>"});
    WriteLine(R"(<meta http-equiv="content-type" content="text/html;charset=UTF-8" />)");
    WriteMeta("generator", texts.creator);
    WriteMeta("author", texts.author);
    WriteMeta("keywords", texts.keywords);
    WriteMeta("description", texts.subject);
    for (const char* fixed :
        {R"(<style type="text/css">)", "body { margin: 0px; padding: 0px; }", "</style>", "</head>", "<body>"})
        WriteLine(fixed);
}

void CExportContextHTML::WriteMeta(std::string_view name, std::string_view content)
{
    Write({"<meta name=\"", name, "\" content=\"", HtmlEscape(MarkupText(content)), "\" />"});
}

void CExportContextHTML::BeginPage(bool)
{
    const Size size = document.layout.GetPage().size;
    CssStyle style(options);
    style.AddLength("width", size.width).AddLength(" height", size.height).Add(" margin: 0px; position: relative;");
    if (options.pageBorders)
        style.Add("border-style: solid; border-left-width: 1px; border-right-width: 2px; border-bottom-width: 2px; "
                  "border-top-width: 1px; ");
    Write({"<div style=\"", style.text, "\">"});
}

void CExportContextHTML::EndPage(bool isLast)
{
    WriteLine("</div>");
    if (isLast) return;
    Write({options.pageSeparators ? "<hr" : "<p",
        R"( style="page-break-after: always;  height: 1px; margin-top: 5px; margin-bottom: 5px" />)"});
}

void CExportContextHTML::EndDocument()
{
    WriteLine("</body>");
    WriteLine("</html>");
    folder.Keep();
}

void CExportContextHTML::Write(std::initializer_list<std::string_view> piecesOfLine)
{
    line.clear();
    for (const std::string_view piece : piecesOfLine) line += piece;
    WriteLine(line);
}

// ---- Frames and texts

void CExportContextHTML::ExportFrame(const Frame& frame)
{
    if (!HasPlainBackground(frame)) return WriteObjectAsPicture(frame, "frame");
    if (IsShown(frame)) Write({"<p style=\"", CssStyle(options).AddBox(frame).text, "\"><!-- &nbsp; --></p>"});
}

void CExportContextHTML::ExportText(const Text& text)
{
    if (!IsShown(text)) return;
    // A browser shows the bytes of a symbol font as Latin letters.
    if (text.font.rotation != 0 || text.font.charset == symbolCharset || !HasPlainBackground(text))
        return WriteObjectAsPicture(text, MarkupText(text.text, text.font));
    CssStyle style(options);
    style.AddFont(text.font).AddColor(" color", text.textColor).AddBox(text).AddAlignment(text.alignment);
    const std::string html = HtmlEscapeText(MarkupText(BrokenIntoLines(text), text.font));
    Write({"<p style=\"", style.text, " line-height: 1.15; white-space: nowrap;\">", html, "</p>"});
}

std::string CExportContextHTML::BrokenIntoLines(const Text& text)
{
    std::string lines;
    for (const TextLines::Line& next : textLines.Break(text)) lines.append(next.text) += '\n';
    if (!lines.empty()) lines.pop_back();
    return lines;
}

void CExportContextHTML::ExportRichText(const VRTF& text)
{
    if (!IsShown(text)) return;
    const RtfBlock block = text.GetBlock(formatter.GetLayoutDpi());
    Write({"<div style=\"", CssStyle(options).AddBox(text).text, "\">"});
    for (const RichParagraph& paragraph : ParagraphsOf(block, block.GetDpi()))
        WriteLine(HtmlParagraph(paragraph, options));
    WriteLine("</div>");
}

// ---- Pictures

void CExportContextHTML::ExportBarcode(const Barcode& barcode)
{
    WriteObjectAsPicture(
        barcode, MarkupText(barcode.addOn.empty() ? barcode.code : barcode.code + ' ' + barcode.addOn));
}

void CExportContextHTML::WriteObjectAsPicture(const TyxObject& object, std::string_view alternative)
{
    if (!IsShown(object)) return;
    const CssStyle style = CssStyle(options).AddPosition(GetRenderedRect(object)); // a host may remove what it paints
    WriteImage(alternative, Store({RenderObjectToPng(object)}), style);
}

void CExportContextHTML::ExportPicture(const CTyxPicture& picture)
{
    if (!IsShown(picture) || !picture.image) return;
    const std::string& address = pictures.NameOf(picture, [&] { return AddressOf(picture); });
    WriteImage("picture", address, CssStyle(options).AddBox(picture));
}

void CExportContextHTML::WriteImage(std::string_view alternative, std::string_view address, const CssStyle& style)
{
    if (!address.empty())
        Write({"<img alt=\"", HtmlEscape(alternative), "\" src=\"", address, "\" style=\"", style.text, "\" />"});
}

std::string CExportContextHTML::AddressOf(const CTyxPicture& picture)
{
    const ImageDataSource& source = *picture.image->source;
    const PictureType ownType[] = {source.GetType()};
    const bool isItsFile = source.GetKind() == ImageDataSource::Kind::File && ShowsUnchanged(*picture.image, ownType);
    if (!options.copyImages && isItsFile && folder.IsPossible()) return AddressOfFile(source.GetName());
    return Store(PictureFile::For(picture, browserTypes, document.exportOptions));
}

std::string CExportContextHTML::Store(const PictureFile& picture)
{
    if (!picture) return {};
    if (!folder.IsPossible()) return DataAddress(picture);
    const auto [path, error] = folder.Add(picture);
    if (error == TyxError::None) return AddressOfFile(path);
    Fail(error);
    return {};
}

std::string CExportContextHTML::AddressOfFile(const std::filesystem::path& file) const
{
    return HtmlAddress(file.lexically_relative(std::filesystem::path(stream.GetName()).parent_path()).native());
}

}

TyxError WriteHtml(DocData& document, RfwStream& target, PageRange range)
{
    return CExportContextHTML(target, document).ExportPageRange(range);
}

}
