#include "pagelib/base/RfwMemoryStream.h"
#include "pagelib/core/NativeHeader.h"
#include "pagelib/core/objects/Line.h"
#include "pagelib/core/objects/TyxPicture.h"
#include "pagelib/core/objects/VChart.h"
#include "pagelib/core/objects/VPie.h"
#include "pagelib/core/objects/VRTF.h"
#include "pagelib/export/PageLoop.h"
#include "Pictures.h"
#include "Sample.h"
#include <filesystem>
#include <gtest/gtest.h>
#include <random>

using namespace tyx;

namespace {

struct PageXml : testing::Test, Pictures {
    using Pictures::Run;

    std::string Written(TyxHandle doc, const char* name = "a.xml") const
    {
        std::remove(Path(name).c_str()); // replacing a file waits for the disk
        EXPECT_TRUE(TyxWriteDoc(doc, Path(name).c_str())) << TyxGetLastError(doc);
        return Get(name);
    }

    /// Answers the last error.
    int Read(TyxHandle doc, std::string_view xml, int from = 1, int to = 0) const
    {
        std::remove(Path("read.xml").c_str());
        Put("read.xml", xml);
        const bool succeeded = TyxReadDocPageRange(doc, Path("read.xml").c_str(), from, to);
        EXPECT_EQ(succeeded, TyxGetLastError(doc) == 0);
        return TyxGetLastError(doc);
    }
};

std::string Doc(const std::string& attributes, const std::string& pages)
{
    return "<TYX><DOC " + attributes + ">" + pages + "</DOC></TYX>";
}

std::string Page(int number, const std::string& objects)
{
    return "<Page Number='" + std::to_string(number) + "'><Group>" + objects + "</Group></Page>";
}

std::string MarkedPage(int number) // with its number
{
    return Page(number, "<Line><Area Left='" + std::to_string(number) + "' Top='1' Right='9' Bottom='1'/></Line>");
}

std::string WithObject(const std::string& object) { return Doc("", Page(1, object)); }

std::string WithChart(const std::string& data)
{
    return WithObject("<VChart><ChartType>BAR</ChartType><ChartData>" + data + "</ChartData></VChart>");
}

void DrawCodes(TyxHandle doc)
{
    TyxSetBarcodeParms(doc, TYX_BARTEXT_ABOVE, TYX_BARTEXT_NONE);
    TyxSetBarcodeAlignment(doc, 1);
    TyxSetBarcodeAutoChecksum(doc, 0);
    TyxSetBarcodeThinBar(doc, 2);
    TyxSetBarcodeThickBar(doc, 5);
    TyxBarcode(doc, 2, 1, -6, -2, TYX_BARCODE_EAN13_5, "3017620422003", "54321");
    TyxBarcode(doc, 9, 1, -6, -2, TYX_BARCODE_TELEPENA, "a\r\n<&%\x0B", nullptr);
    TyxSetBar2DAlignment(doc, TYX_SYMBOL_LEFT + TYX_SYMBOL_TOP);
    TyxSetDataMatrixEncodingFormat(doc, TYX_DM_BASE41);
    TyxSetDataMatrixRows(doc, 16);
    TyxSetDataMatrixColumns(doc, 36);
    TyxSetDataMatrixMirror(doc, 1);
    TyxSetDataMatrixBorder(doc, 2);
    TyxDataMatrix(doc, 2, 4, -4, -2, "Cano\xE9 ]]>");
    TyxSetPDF417ErrorLevel(doc, 3);
    TyxSetPDF417Columns(doc, 4);
    TyxPDF417(doc, 7, 4, -5, -2, "Kayak");
    TyxSetAztecControl(doc, 40);
    TyxSetAztecMenu(doc, 1);
    TyxSetAztecID(doc, "\xE9t\xE9");
    TyxAztec(doc, 13, 4, -2, -2, "Porte 12");
    TyxMaxiCodeEx(doc, 16, 4, -3, -3, 2, "73700", 250, 7, "Is\xE8re", 1, 2);
}

void DrawChart(TyxHandle doc)
{
    const TyxHandle data = TyxChartDataCreate(doc, 2, 4);
    for (const double value : {-1.5, 12.25, 7.0}) TyxChartDataAddValue(doc, data, 0, value);
    TyxChartDataAddGap(doc, data, 1);
    TyxChartDataAddValue(doc, data, 1, 3);
    for (const char* text : {"", "Cano\xE9 \"2\""}) TyxChartDataAddLegend(doc, data, text);
    TyxChartDataAddXLabel(doc, data, "2024");
    for (int label = 0; label < 40; ++label) TyxChartDataAddYLabel(doc, data, std::to_string(label).c_str());
    TyxChartDataSetXAxisTitle(doc, data, "Saison");
    TyxChartDataSetYAxisTitle(doc, data, "Bateaux");
    TyxChartDataSetColor(doc, data, 0, 0x123456);
    TyxChartDataSetHatchStyle(doc, data, 1, TYX_HATCH_FORWARD);
    TyxChartDataSetLineStyle(doc, data, 1, TYX_PEN_DOT);
    TyxChartDataSetPointType(doc, data, 0, TYX_POINT_PLUS);
    TyxSetChartTitle(doc, "Inscriptions");
    TyxSetChartSubTitle(doc, "de l'Ain");
    TyxSetChartFootNote(doc, "< 100 %");
    TyxSetChartGridRotation(doc, 900);
    TyxSetChartAxisTitleFontSizeFactor(doc, 1.25);
    TyxChart(doc, 2, 8, -12, -8, data, TYX_CHART_3D_BAR);
}

/// One page with every kind but pictures, rich text and the shapes of the sample, with unusual settings.
void DrawOtherKinds(TyxHandle doc)
{
    TyxSetTextColor(doc, 0x804000);
    DrawCodes(doc);
    DrawChart(doc);
    TyxCreateUDO(doc, 15, 8, -2, -2, -7);
    TyxSetCharPlacement(doc, 0.29);
    TyxSetPrintable(doc, 0);
    TyxPrint(doc, 0.29, 17, " a<b & 100 % \r\n\"\xE9\" ");
}

/// What a native file would hold of each page, its objects in the order of their kinds, but for gradient rotations.
std::vector<std::string> RecordsOf(const HostDocument& doc)
{
    std::vector<std::string> records;
    ForEachPage(doc.Data(), {}, [&](const TyxPage& page, bool) {
        RfwMemoryStream out;
        for (const Rect& rect :
            {page.outRect, page.lastPosition, {page.size.width, page.size.height, page.paperBin, page.landscape}})
            out.WriteRect(rect);
        records.emplace_back(out.GetBuffer());
        const std::size_t first = records.size();
        for (const auto& object : page.objects) {
            if (auto* frame = dynamic_cast<Frame*>(object.get())) frame->gradientRotation = 0;
            RfwMemoryStream record;
            object->Write({{NativeHeader::currentVersion, NativeHeader::currentLevel}, record, doc.Data()});
            if (object->IsStreamable()) records.emplace_back(record.GetBuffer());
        }
        std::ranges::stable_sort(std::span(records).subspan(first), {}, [](auto& record) { return record[0]; });
        return TyxError::None;
    });
    return records;
}

}

TEST_F(PageXml, IsWrittenLetterForLetter)
{
    const HostDocument doc;
    TyxPageBreak(doc);
    TyxSetPenColor(doc, 0xFF);
    TyxWriteBox(doc, 1, 2, 6, 3, "\xE9<");
    TyxAddBookmark(doc, nullptr, "no element");
    TyxLine(doc, 4, 1, 0.25, 2);
    ASSERT_TRUE(TyxWriteDocPageRange(doc, Path("a.xml").c_str(), 2, 2));

    std::string xml = Get("a.xml");
    for (std::size_t at; (at = xml.find("00000000\"")) != xml.npos;) xml.replace(at, 8, "~");
    EXPECT_EQ(xml,
        R"(<?xml version="1.0"  encoding="utf-8"?>
<!-- Created by the TYX page library -->
<TYX><DOC ClassicRenderer="0" DefaultOutBottom="27.70~" DefaultOutLeft="2.00~" DefaultOutRight="19.00~" )"
        R"(DefaultOutTop="2.00~" DefaultPageHeight="29.70~" DefaultPageWidth="21.00~" ExportNonPrintable="0" )"
        R"(Factor="100000.00~" GradientPrintMode="0" GradientSolidColor="0xe6e6e6" PageCount="2" PageScrollerTracking="1" )"
        R"(PaperView="1" PreviewCtrl="1" PreviewWithScrollers="1" PrintOffsetX="0.00~" PrintOffsetY="0.00~" )"
        R"(PrintPosMode="0" SubVersion="3000" Unit="CM" Version="4"><FileDictionary/>
<Page Height="29.70~" Landscape="0" LastPosBottom="2.00~" LastPosLeft="0.25~" LastPosRight="4.00~" )"
        R"(LastPosTop="1.00~" Number="1" OutRectBottom="27.70~" OutRectLeft="2.00~" OutRectRight="19.00~" )"
        R"(OutRectTop="2.00~" PageBin="-1" Width="21.00~"><Texts><Text ID="20"><BkgMode>1</BkgMode>
<BrushColor>0xffffff</BrushColor>
<CornerRadius>0.0000000000</CornerRadius>
<FrameStyle>2</FrameStyle>
<GradientMiddleColor>0xffffff</GradientMiddleColor>
<GradientMiddleColorPosition>178</GradientMiddleColorPosition>
<HatchColor>0x0</HatchColor>
<HatchStyle>-1</HatchStyle>
<PenColor>0xff</PenColor>
<PenSize>0.0300000000</PenSize>
<PenStyle>0</PenStyle>
<UserID>0</UserID>
<BitProps>0</BitProps>
<Area Bottom="3.00~" Left="1.00~" Right="6.00~" Top="2.00~"/>
<Alignment>0</Alignment>
<CharPlacement>0</CharPlacement>
<Charset>1</Charset>
<FontAttr>0</FontAttr>
<FontName>Arial</FontName>
<PtSize>10</PtSize>
<Rotation>0</Rotation>
<TextColor>0x0</TextColor>
<StrText>é&#x3c;</StrText>
</Text>
</Texts>
<Lines><Line ID="17"><PenSize>0.0300000000</PenSize>
<PenStyle>0</PenStyle>
<PenColor>0xff</PenColor>
<BitProps>0</BitProps>
<Area Bottom="2.00~" Left="0.25~" Right="4.00~" Top="1.00~"/>
<Coords Bottom="2.00~" Left="4.00~" Right="0.25~" Top="1.00~"/>
</Line>
</Lines>
</Page>
</DOC>
</TYX>
)");
}

TEST_F(PageXml, ReadsBackToTheSameObjectsInEveryUnit)
{
    const HostDocument doc;
    DrawOtherKinds(doc);
    TyxSetCharPlacement(doc, 0);
    TyxPageBreak(doc);
    DrawSample(doc);
    TyxSetPaperView(doc, 0);
    for (const double unit : {100000, 254000, 1000, 3528}) {
        TyxSetUnitTransformation(doc, unit);
        const std::string xml = Written(doc);
        const HostDocument read;
        ASSERT_EQ(Read(read, xml), 0);
        EXPECT_EQ(TyxGetUnitTransformation(read), unit);
        EXPECT_EQ(RecordsOf(read), RecordsOf(doc));
        EXPECT_TRUE(Written(read) == xml) << unit;
        EXPECT_EQ(CountOf(xml, "<Ellipses>"), 1) << "one group a page, whatever comes between";
    }
}

TEST_F(PageXml, RichTextKeepsWhatASectionOrACodePageWouldLose)
{
    const HostDocument doc, read;
    TyxSetLeftIndent(doc, 0.5); // which is no whole number of twips
    TyxSetTab(doc, 1.3, 0);
    TyxWriteRTF(
        doc, 2, 2, 12, TYX_FREE, "{\\rtf1{\\fonttbl{\\f0\\fcharset238 Arial;}}\\f0 a]]>b \\'9d\\'e9\\par {\\b end}}");
    const std::string xml = Written(doc);
    EXPECT_EQ(Run("xmllint --noout a.xml").output, "");
    ASSERT_EQ(Read(read, xml), 0);
    EXPECT_TRUE(Contains(read.Last<VRTF>().tokens, "a]]>b \x9D\xE9"));
    EXPECT_EQ(Written(read), xml);
    EXPECT_EQ(read.PdfPages(), doc.PdfPages());

    Put("Text.rtf", "{\\rtf1 of a file}");
    const HostDocument others;
    EXPECT_EQ(Read(others, WithObject("<VRTF><File>.\\text.rtf</File></VRTF>")), 0);
    EXPECT_TRUE(Contains(others.Last<VRTF>().tokens, "of a file"));
    EXPECT_EQ(Read(others, WithObject("<VRTF/>")), 0);
    EXPECT_EQ(Read(others, WithObject("<VRTF><File>gone.rtf</File></VRTF>")), 204);
    EXPECT_EQ(Read(others, WithObject("<VRTF><Data>{\\rtf1{{a}</Data></VRTF>")), 1001);
}

TEST_F(PageXml, AParagraphThatAPageCutKeepsAllItsLines)
{
    std::string rtf = "{\\rtf1\\qj\\fi2880\\deftab144 ";
    for (int word = 0; word < 1500; ++word) rtf += std::to_string(word) + (word % 7 ? " " : "\\tab ");
    const HostDocument doc, read;
    TyxWriteBoxRTF(doc, 2, 2, 15, TYX_FREE, (rtf + '}').c_str());
    ASSERT_GT(TyxGetPageCount(doc), 1);
    ASSERT_EQ(Read(read, Written(doc)), 0);

    const auto lines = [&](const HostDocument& shown) {
        Put("a.pdf", shown.Bytes(TYX_TYPE_PDF));
        return Run("pdftotext -raw a.pdf -").output;
    };
    EXPECT_TRUE(Contains(lines(doc), "1499"));
    EXPECT_EQ(lines(read), lines(doc));
}

TEST_F(PageXml, ARelativeTargetNamesItsPicturesFromItsOwnFolder)
{
    const HostDocument doc;
    TyxPicture(doc, 1, 1, 2, 2, Make("a.png").c_str());
    const auto before = std::filesystem::current_path();
    std::filesystem::current_path(Path(""));
    EXPECT_TRUE(TyxWriteDoc(doc, "a.xml"));
    std::filesystem::current_path(before);
    EXPECT_TRUE(Contains(Get("a.xml"), "<File>a.png</File>"));
}

TEST_F(PageXml, EachPictureIsStoredOnceAndComesBackAfterAMove)
{
    const std::string tiff = Make("pages.tif", "\\( +clone -flop \\)");
    Make("flipped.png", "-flip");
    Make("plain.png");
    Make("BMP3:dib.bmp");
    const HostDocument doc;
    TyxSetPictureEmbedInDoc(doc, 0);
    TyxPicture(doc, 0, 0, 2, 2, tiff.c_str());
    TyxPictureStream(doc, StreamOf(doc, Get("flipped.png")), 2, 0, 4, 2, "same.png");
    TyxPictureStream(doc, StreamOf(doc, Get("plain.png")), 4, 0, 6, 2, "same.png");
    TyxPictureStream(doc, StreamOf(doc, Get("flipped.png")), 6, 0, 8, 2, nullptr);
    TyxSetPictureType(doc, TYX_PICTURE_PNG);
    TyxPicture(doc, 8, 0, 10, 2, Make("PNG:misleading.jpg").c_str());
    TyxSetPictureType(doc, TYX_PICTURE_BY_NAME);
    TyxSetRotation(doc, 900);
    TyxPictureDIB(doc, 10, 0, 12, 2, PackedDib(Get("dib.bmp")).data());
    TyxSetPicturePage(doc, 2);
    TyxPicture(doc, 12, 0, 14, 2, tiff.c_str());

    for (const int inFiles : {0, 1}) {
        TyxSetXmlPictureExport(doc, inFiles);
        EXPECT_EQ(CountOf(Written(doc), "<Image "), inFiles ? 0 : 6);
        EXPECT_EQ(CountOf(doc.Bytes(TYX_TYPE_XML), "<Image "), 6) << "a stream has no folder";
        EXPECT_EQ(Contains(Get("a.xml"), "<File>a.xml.img\\"), inFiles);
        EXPECT_EQ(Run("mkdir -p moved; mv a.xml* moved; find moved -type f | wc -l").output, inFiles ? "7\n" : "1\n");

        const HostDocument read(Path(std::to_string(inFiles) + ".tyx")); // so they pass through a native file too
        ASSERT_TRUE(TyxReadDoc(read, Path("moved/a.xml").c_str()));
        TyxGotoPage(read, 2);
        const QImage page = PaintedPage(read, 50);
        std::string shown;
        for (int left = 0; left < 14; left += 2) shown += Quarters(page, 50, QRectF(left, 0, 2, 2)) + ' ';
        EXPECT_EQ(shown, "RGBY BYRG RGBY BYRG RGBY BRYG YGBR ");
        TyxGotoPage(read, 1);
        EXPECT_EQ(CountOf(read.Bytes(TYX_TYPE_XML), "<File>"), 7) << "from a page that is on the file";
    }
    EXPECT_EQ(doc.Last<CTyxPicture>().pictureFlags, Cache | KeepAspect);
}

TEST_F(PageXml, APictureThatIsGoneOrDamagedLeavesItsFrame)
{
    const HostDocument doc, read;
    TyxPicture(doc, 1, 1, 2, 2, Make("a.png").c_str());
    std::string xml = Written(doc);
    xml[xml.find("CDATA[") + 9] = '*';
    EXPECT_EQ(Read(read, xml), 300) << "although a file has that name";
    EXPECT_EQ(read.Last().rect, doc.Last().rect);

    Put("a.xml.img", "");
    TyxSetXmlPictureExport(doc, 1);
    EXPECT_FALSE(TyxWriteDoc(doc, Path("a.xml").c_str()));
    EXPECT_EQ(TyxGetLastError(doc), 1);

    Run("rm a.png a.xml.img");
    EXPECT_TRUE(Contains(Written(doc), "/>\n</Picture>"));
    EXPECT_EQ(Run("ls -d a.*").output, "a.xml\n");
}

TEST_F(PageXml, FindsPagesByTheirNumbers)
{
    const std::string pages = MarkedPage(4) + MarkedPage(2) + MarkedPage(3);
    const std::tuple<const char*, int, int, std::vector<int>> cases[] = {
        {"", 0, 0, {9, 2, 3}},
        {"PageCount='2000000000'", 1, 0, {9, 2, 3, 4}},
        {"PageCount='0x4'", 7, 3, {9, 3}},
        {"PageCount='4'", 4, 99, {9, 4}},
    };
    for (const auto& [attributes, from, to, marks] : cases) {
        const HostDocument doc(Path(std::to_string(from) + ".tyx"));
        doc.Mark(9);
        EXPECT_EQ(Read(doc, Doc(attributes, pages), from, to), 0);
        EXPECT_EQ(doc.Marks(), marks) << attributes;
        EXPECT_EQ(TyxGetCurrentPage(doc), 1);
    }
}

TEST_F(PageXml, ARefusedFileLeavesTheDocumentAsItWas)
{
    const std::string inches = "Unit='INCH' DefaultPageWidth='5'";
    const auto polyLine = [&](const std::string& size, const std::string& index) {
        return Doc(inches,
            MarkedPage(1) +
                Page(2,
                    "<PolyLine><Size>" + size + "</Size><Vectors><Point Index='" + index + "'/></Vectors></PolyLine>"));
    };
    const std::pair<std::string, int> cases[] = {
        {"", 200},
        {" ", 201},
        {"<TYX><DOC>", 201},
        {"<TYX/>", 201},
        {Doc(inches, ""), 201},
        {Doc(inches + " PageCount='0'", MarkedPage(1)), 201},
        {Doc(inches, MarkedPage(2)), 201},
        {Doc("Factor='0'", MarkedPage(1)), 201},
        {Doc("Factor='nan'", MarkedPage(1)), 201},
        {polyLine("2000000000", "0"), 204},
        {polyLine("1", "1"), 204},
        {polyLine("1", "-1"), 204},
        {WithChart("<Rows>0</Rows>"), 204},
        {WithChart("<Rows>1000000</Rows>"), 204},
        {WithChart("<Columns>100000000</Columns>"), 204},
    };
    const HostDocument doc;
    doc.Mark(9);
    const std::string before = Written(doc);
    for (const auto& [xml, error] : cases) {
        EXPECT_EQ(Read(doc, xml), error) << xml;
        EXPECT_EQ(Written(doc), before) << xml;
    }
    EXPECT_FALSE(doc.Read(before)) << "a stream has no name, and is taken for a native file";
}

TEST_F(PageXml, WhatAFileLeavesOutHasItsDefault)
{
    const HostDocument doc;
    TyxSetPenColor(doc, 0xFF);
    ASSERT_EQ(Read(doc,
                  Doc("Unit='Unknown' Factor='5000' DefaultOutTop='1' DefaultOutLeft='1' DefaultOutRight='1'",
                      Page(1,
                          "<Other/><Line ID='16'/><Other ID='17'><PenColor>red</PenColor>"
                          "<Area Left='-1e99' Top='0.00039' Right='2' Bottom='1e99'/></Other>"))),
        0);
    const TyxPage& page = doc.Data().layout.GetPage();
    EXPECT_EQ(TyxGetUnitTransformation(doc), 5000);
    EXPECT_EQ(doc.Data().settings.outRect, DocSettings().outRect);
    EXPECT_EQ(page.lastPosition, (Rect{200000, 200000, 1900000, 200000}));
    EXPECT_EQ(page.objects.size(), 1u);
    EXPECT_EQ(doc.Last<Line>().pen.color, 0xFFu);
    EXPECT_EQ(doc.Last().rect, (Rect{INT32_MIN, 2, 10000, INT32_MAX}));

    const HostDocument pie;
    Read(pie,
        WithObject(
            "<Pie><Area Left='0' Top='0' Right='2' Bottom='2'/><PieArea Top='1' Begin='900' End='1800'/></Pie>"));
    EXPECT_EQ(pie.Last<VPie>().begin, (Point{200000, 100000}));

    const HostDocument chart;
    TyxSetChartTitle(chart, "not the file's");
    ASSERT_EQ(
        Read(chart,
            WithObject("<VChart><ChartData><Columns>3</Columns><Values><V Row='0' Col='1' Value='-2'/>"
                       "<V Row='1'/><V Row='0' Col='3'/></Values><yLabels><L ID='2000000000'/></yLabels></ChartData>"
                       "<ChartProperties><SubTitle/><xLabel><FontStyle/></xLabel><Axis "
                       "TitleFontSizeMultiplier='2'/></ChartProperties></VChart>")),
        0);
    const VChart& read = chart.Last<VChart>();
    EXPECT_EQ(read.data->rows[0].values, (std::vector{ChartData::gap, -2.0}));
    EXPECT_TRUE(read.data->yLabels.empty() && read.properties.title.empty() && !read.CanBeDrawn());
    EXPECT_EQ(read.properties.subTitleSize, 1);
    EXPECT_EQ(read.properties.axisTitleSize, 2);
    EXPECT_EQ(read.properties.xLabelStyle.font.faceName, "Times");
}

TEST_F(PageXml, ASymbolWithBadBase64IsCrossed)
{
    const auto shown = [&](const std::string& text) {
        const HostDocument doc;
        EXPECT_EQ(
            Read(doc,
                WithObject("<DATA_MATRIX><Area Left='1' Top='1' Right='3' Bottom='3'/>" + text + "</DATA_MATRIX>")),
            0);
        return doc.PdfPages();
    };
    EXPECT_EQ(shown("<Text Coded='1'>SGkAeA==</Text>"), shown("<Text>Hi</Text>"));
    EXPECT_EQ(shown("<Text Coded='1'>S*kA</Text>"), shown("<Rows>11</Rows>"));
}

TEST_F(PageXml, ACutOrAlteredCopyGivesAnErrorOrADocument)
{
    const HostDocument doc;
    DrawOtherKinds(doc);
    TyxSetPrintable(doc, 1);
    TyxPie(doc, 1, 20, 3, 22, 0, 900);
    const TyxHandle polygon = TyxPolygon(doc, 3);
    for (int i = 0; i < 3; ++i) TyxAddPolygonPoint(doc, polygon, 4 + i, 20 + i % 2);
    TyxWriteRTF(doc, 8, 20, 12, TYX_FREE, "{\\rtf1\\li200 a\\tab {\\b b}\\par c}");
    TyxPicture(doc, 14, 20, 16, 22, Make("a.png").c_str());
    const std::string good = Written(doc);

    const char* const values[] = {
        "", "-1", "0", "7", "900", "65535", "2147483647", "-2147483648", "1e300", "nan", "-inf"};
    std::mt19937 random(25);
    for (int round = 0; round < 300; ++round) {
        std::string xml = good;
        if (round % 10 == 0) xml.resize(random() % (xml.size() - 1));
        else if (round % 10 == 1) xml[random() % xml.size()] = char(random());
        else
            for (int change = 0; change < 12; ++change) {
                const std::size_t digit = xml.find_first_of("0123456789", random() % xml.rfind('0'));
                const std::size_t begin = xml.find_last_of("\"<>\n", digit) + 1;
                if (xml[begin - 1] != '<')
                    xml.replace(begin, xml.find_first_of("\"<]", digit) - begin, values[random() % std::size(values)]);
            }
        const HostDocument read;
        const int error = Read(read, xml);
        EXPECT_NE(error, 1) << round;
        if (round % 10 == 0) {
            EXPECT_EQ(error, 201) << round;
        }
        read.Bytes(TYX_TYPE_PDF);
        read.Bytes(TYX_TYPE_XML);
    }
}
