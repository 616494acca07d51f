#include "pagelib/export/DocFormats.h"
#include "HostDocument.h"
#include "pagelib/base/ReplacementFile.h"
#include "pagelib/base/RfwMemoryStream.h"
#include "pagelib/export/ExportContext.h"
#include "Pictures.h"
#include <csignal>
#include <gtest/gtest.h>
#include <sys/resource.h>

using namespace tyx;

namespace {

/// While it lives, no file of the process grows beyond that size.
struct FullDisk {
    explicit FullDisk(rlim_t size)
    {
        getrlimit(RLIMIT_FSIZE, &before);
        const rlimit limit{size, before.rlim_max};
        std::signal(SIGXFSZ, SIG_IGN);
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &before); }
    rlimit before;
};

std::vector<int> MarksOf(const std::string& path) { return HostDocument(path).Marks(); }

}

TEST(PageFormats, TheTypeOrElseTheExtensionChooses)
{
    using enum DocWriteKind;
    const std::tuple<int, const char*, DocWriteKind> cases[] = {{0, "Report.PDF", Pdf},
        {0, "a.Htm", Html},
        {0, "a.html", Html},
        {0, "b.Xml", Xml},
        {0, "c.ODT", Odt},
        {0, "a.pdf.tyx", Native},
        {0, "pdf", Native},
        {0, "", Native},
        {3, "a.pdf", Html},
        {1, "a.pdf", Native},
        {6, "a.pdf", Native},
        {2, "", Pdf}};
    for (const auto& [type, name, kind] : cases) EXPECT_EQ(WriteKindOf(type, name), kind) << type << name;
}

TEST(PageFormats, RangesAreHeldWithinThePages)
{
    const std::tuple<int, int, std::vector<int>> cases[] = {
        {0, 0, {1, 2, 3}}, {-5, 10, {1, 2, 3}}, {5, 2, {2}}, {2, -1, {2, 3}}, {9, 99, {3}}};
    const HostDocument doc;
    doc.MarkPages({1, 2, 3});
    TyxGotoPage(doc, 2);
    const TyxStream all = TyxCreateMemoryStream(doc, 0), part = TyxCreateMemoryStream(doc, 0);
    TyxWriteDocStream(doc, all);
    for (const auto& [from, to, marks] : cases) {
        const HostDocument written, read;
        EXPECT_TRUE(TyxWriteDocStreamPageRange(doc, part, from, to));
        EXPECT_TRUE(TyxReadDocStream(written, part));
        EXPECT_EQ(written.Marks(), marks);
        EXPECT_TRUE(TyxReadDocStreamPageRange(read, all, from, to));
        EXPECT_EQ(read.Marks(), marks);
        EXPECT_EQ(TyxGetCurrentPage(read), 1);
    }
    EXPECT_EQ(TyxGetCurrentPage(doc), 2);
}

TEST(PageFormats, ANativeFileIsAppendedToAndLeavesTheDocumentsSettings)
{
    const Judges judges;
    const std::string path = judges.Path("a.tyx");
    {
        const HostDocument empty;
        TyxSetPageFormat(empty, TYX_PAPER_A5);
        EXPECT_TRUE(TyxWriteDoc(empty, path.c_str()));
    }
    judges.Run("chmod 640 a.tyx; ln -s a.tyx link");
    const HostDocument doc;
    TyxSetCompression(doc, 0);
    doc.MarkPages({1, 2});
    EXPECT_TRUE(TyxWriteDoc(doc, path.c_str()));
    EXPECT_TRUE(TyxWriteDocPageRange(doc, judges.Path("link").c_str(), 2, 2));
    EXPECT_EQ(MarksOf(path), (std::vector{1, 2, 2}));
    EXPECT_EQ(judges.Run("stat -c %a a.tyx").output, "640\n");
    TyxPageBreak(doc);
    EXPECT_EQ(TyxGetPageWidth(doc), 21);
}

TEST(PageFormats, ReadPagesGetTheHeaderAndWhatIsNotStreamableIsLeftOut)
{
    const HostDocument source, doc;
    source.MarkPages({1, 2});
    TyxSetStreamable(source, 0);
    TyxBox(source, 1, 1, 2, 2);
    TyxDefineHeader(doc, 9, 1, 15, 2, "@PAGE");
    EXPECT_TRUE(doc.Read(source.Bytes(TYX_TYPE_NATIVE)));
    EXPECT_EQ(doc.Marks(), (std::vector{9, 1, 2}));
    TyxGotoPage(doc, 3);
    EXPECT_EQ(doc.Data().layout.GetPage().objects.size(), 2u);
    EXPECT_EQ(doc.Last().kind, TyxObjectKind::Text);
    EXPECT_EQ(TyxGet(doc, TYX_LAST_RIGHT), 100);
}

TEST(PageFormats, WhatCannotBeWrittenOrReadSaysWhyAndLeavesNothing)
{
    const Judges judges;
    judges.Put("text.tyx", "no document");
    judges.Run("mkfifo pipe; mkdir folder");
    const HostDocument holder(judges.Path("held.tyx")), doc;
    holder.Mark(4);
    const std::string files = judges.Run("ls -A").output;
    const std::tuple<decltype(&TyxReadDoc), const char*, int> cases[] = {{TyxWriteDoc, "missing/a.pdf", 202},
        {TyxWriteDoc, "folder", 202},
        {TyxWriteDoc, "pipe", 202},
        {TyxWriteDoc, "text.tyx", 201},
        {TyxWriteDoc, "held.tyx", 203},
        {TyxReadDoc, "missing", 200},
        {TyxReadDoc, "folder", 200},
        {TyxReadDoc, "pipe", 200},
        {TyxReadDoc, "text.tyx", 201},
        {TyxReadDoc, "held.tyx", 203}};
    for (const auto& [call, name, error] : cases) {
        EXPECT_EQ(call(doc, judges.Path(name).c_str()), 0) << name;
        EXPECT_EQ(TyxGetLastError(doc), error) << name;
    }
    EXPECT_EQ(TyxWriteDoc(doc, nullptr) + TyxReadDoc(doc, nullptr) + TyxWriteDocStream(doc, nullptr) +
                  TyxReadDocStream(doc, nullptr),
        0);
    EXPECT_EQ(TyxHandle(HostDocument(judges.Path("held.tyx"))), nullptr);
    EXPECT_EQ(TyxHandle(HostDocument(judges.Path("text.tyx"))), nullptr);
    EXPECT_EQ(judges.Run("ls -A").output, files);
    EXPECT_EQ(judges.Get("text.tyx"), "no document");
    TyxCloseDoc(holder);
    EXPECT_EQ(MarksOf(judges.Path("held.tyx")), std::vector{4});
}

TEST(PageFormats, AHostMayChangeThePagesWhileItPaintsOnThem)
{
    const Judges judges;
    const HostDocument doc(judges.Path("own.tyx")); // in which a page that is left is gone from memory
    enum { Leaves, Clears };
    TyxCreateUDO(doc, 2, 2, -2, -2, Leaves);
    TyxPrint(doc, 2, 5, "first");
    TyxPageBreak(doc);
    TyxPrint(doc, 2, 5, "second");
    TyxCreateUDO(doc, 2, 2, -2, -2, Clears);
    TyxSetMsgCallback(doc, [](int32_t message, int32_t, TyxHandle doc) {
        if (message != TYX_MSG_UDO_PAINT) return 0;
        if (TyxGetUDOlParam(doc) == Clears) TyxClearPage(doc);
        else TyxGotoPage(doc, 2);
        return 0;
    });
    const std::string html = doc.Bytes(TYX_TYPE_HTML);
    EXPECT_TRUE(Contains(html, "first") && Contains(html, "second"));
    EXPECT_EQ(CountOf(html, "alt=\"object\""), 2);
    EXPECT_TRUE(doc.Data().layout.GetPage().objects.empty());
    EXPECT_NE(doc.Bytes(TYX_TYPE_ODT), "");
}

TEST(PageFormats, AFileThatAnotherDocumentMakesDuringTheWritingIsLeftWhole)
{
    const Judges judges;
    const std::string path = judges.Path("a.tyx");
    ReplacementFile file;
    ASSERT_EQ(file.Open(path), TyxError::None);
    const HostDocument other(path);
    other.Mark(4);
    EXPECT_EQ(file.Commit(), TyxError::FileInUse);
    TyxCloseDoc(other);
    EXPECT_EQ(MarksOf(path), std::vector{4});
}

TEST(PageFormats, AFullDiskIsAnErrorAndLeavesTheOlderFile)
{
    for (const char* name : {"a.pdf", "a.tyx", "a.xml", "a.html", "a.odt"}) {
        const Judges judges;
        const HostDocument doc;
        doc.Mark(1);
        ASSERT_TRUE(TyxWriteDoc(doc, judges.Path(name).c_str()));
        const std::string older = judges.Get(name), files = judges.Run("ls -AR").output;
        doc.MarkPages({2, 3});
        {
            const FullDisk disk(older.size() + 10);
            EXPECT_EQ(TyxWriteDoc(doc, judges.Path(name).c_str()), 0);
        }
        EXPECT_EQ(TyxGetLastError(doc), 205);
        EXPECT_EQ(judges.Get(name), older);
        EXPECT_EQ(judges.Run("ls -AR").output, files) << "nothing is left beside it";
    }
}

TEST(PageFormats, ADocumentOnAFullDiskLosesNoPage)
{
    const Judges judges;
    const std::string path = judges.Path("a.tyx");
    const HostDocument doc(path);
    doc.MarkPages({1, 2});
    {
        const FullDisk disk(judges.Get("a.tyx").size() + 100);
        EXPECT_EQ(TyxPageBreak(doc), 0);
        EXPECT_EQ(TyxGetLastError(doc), 205);
    }
    EXPECT_EQ(TyxPageBreak(doc), 1);
    doc.Mark(3);
    TyxGotoPage(doc, 1);
    for (int count = 0; count < 200; ++count) TyxLine(doc, 1, 1, count / 7.0, 1);
    {
        const FullDisk disk(judges.Get("a.tyx").size() + 100);
        EXPECT_EQ(TyxCloseDoc(doc), 0);
    }
    EXPECT_EQ(MarksOf(path), (std::vector{1, 2, 3}));
}

TEST(PageFormats, MeasuringOnADamagedPageDoesNotMakeItAnEmptyOne)
{
    const Judges judges;
    const HostDocument source;
    source.MarkPages({1, 2});
    std::string bytes = source.Bytes(TYX_TYPE_NATIVE);
    bytes[bytes.rfind("\x25\x07\x19\x97")] = 0; // the mark of the last page's compressed objects
    judges.Put("a.tyx", bytes);
    {
        const HostDocument doc(judges.Path("a.tyx"));
        EXPECT_EQ(TyxGotoPage(doc, 2), 0);
        TyxRenderPrint(doc, 2, 2, "x");
        EXPECT_EQ(TyxWriteDoc(doc, judges.Path("a.pdf").c_str()), 0);
        EXPECT_EQ(TyxGetLastError(doc), 204);
    }
    EXPECT_EQ(judges.Get("a.tyx"), bytes);
}

TEST(PageFormats, ADocumentOnAFileKeepsItsOutline)
{
    const Judges judges;
    const HostDocument doc(judges.Path("a.tyx"));
    const TyxHandle gone = TyxAddBookmark(doc, nullptr, "Gone");
    TyxClearPage(doc);
    const TyxHandle heats = TyxAddBookmark(doc, gone, "Heats");
    TyxPageBreak(doc);
    TyxSetBookmarkDestination(doc, TYX_DEST_FIT_H, 0, TYX_OUT_TOP, 0, 0, 0);
    TyxAddBookmark(doc, heats, "Second");
    TyxPageBreak(doc);

    const auto outline = [&](int from) {
        EXPECT_TRUE(TyxWriteDocPageRange(doc, judges.Path("a.pdf").c_str(), from, 0));
        return judges.Run(R"(qpdf --json --json-key=outlines a.pdf | grep -E '"title|destpagepos' | tr -d '",')")
            .output;
    };
    EXPECT_EQ(outline(1),
        "      destpageposfrom1: 1\n          destpageposfrom1: 2\n          title: Second\n      title: Heats\n");
    EXPECT_EQ(outline(2), "      destpageposfrom1: 1\n      title: Second\n");
    EXPECT_TRUE(Contains(doc.PdfPages(), "/FitH 785"));
}

TEST(PageHostStreams, TellOfTheirLastOperationAndOutliveTheirDocument)
{
    const TyxStream stream = TyxCreateMemoryStream(HostDocument(), 100);
    char bytes[10] = {};
    EXPECT_EQ(TyxStreamWrite(stream, "abcdef", 6), 6);
    EXPECT_EQ(TyxStreamWrite(stream, "abcdef", -1), 0);
    TyxStreamSeekEnd(stream, 2);
    TyxStreamSeekRel(stream, -4);
    EXPECT_EQ(TyxStreamIsEof(stream), 0);
    EXPECT_EQ(TyxStreamRead(stream, bytes, 10), 4);
    EXPECT_STREQ(bytes, "ef");
    EXPECT_EQ(TyxStreamIsEof(stream), 1);
    TyxStreamSeek(stream, 1);
    EXPECT_EQ(TyxGetStreamState(stream), 1);
    TyxStreamSeek(stream, -1);
    EXPECT_EQ(TyxGetStreamState(stream), 0);
    EXPECT_EQ(TyxGetStreamPosition(stream), 1);

    TyxStreamSeek(stream, 0);
    EXPECT_EQ(TyxReadDocStream(HostDocument(), stream), 0);
    EXPECT_EQ(TyxGetStreamSize(stream), 8);
}

TEST(PageHostStreams, KeepNothingOfALongerPdfThatIsWrittenOver)
{
    const HostDocument doc;
    doc.MarkPages({1, 2, 3});
    TyxSetDocExportType(doc, TYX_TYPE_PDF);
    const TyxStream used = TyxCreateMemoryStream(doc, 0), fresh = TyxCreateMemoryStream(doc, 0);
    TyxWriteDocStream(doc, used);
    TyxStreamSeek(used, 0);
    for (const TyxStream stream : {used, fresh}) EXPECT_TRUE(TyxWriteDocStreamPageRange(doc, stream, 1, 1));
    EXPECT_EQ(TyxGetStreamSize(used), TyxGetStreamSize(fresh));
}

namespace {

struct Outline : CExportContext {
    using CExportContext::CExportContext, CExportContext::RenderObjectToPng;
    void BeginDocument() override { Say('<'); }
    void EndDocument() override { WriteLine(">"); }
    void BeginPage(bool) override { Say(char('0' + document.layout.GetPageNumber())); }
    void EndPage(bool isLast) override { Say(isLast ? '.' : ','); }
    void ExportText(const Text&) override { Say('T'); }
    void ExportRichText(const VRTF&) override { Say('R'); }
    void ExportBarcode2D(const Bar2DBase&) override { Say('2'); }
    void ExportBarcode(const Barcode&) override { Say('B'); }
    void ExportChart(const VChart&) override { Say('C'); }
    void ExportUdo(const VUdo&) override { Say('U'); }
    void ExportPicture(const CTyxPicture&) override { Say('B'); }
    void ExportPie(const VPie&) override { Say('I'); }
    void ExportEllipse(const VEllipse&) override { Say('E'); }
    void ExportFrame(const Frame&) override { Say('F'); }
    void ExportPolygon(const VPolygon&) override { Say('G'); }
    void ExportPolyLine(const PolyLine&) override { Say('P'); }
    void ExportLine(const Line&) override { Say('L'); }
    void ExportObject(const TyxObject& object) override { Say(object.IsVisible(formatter) ? 'O' : 'o'); }
    void Say(char what)
    {
        stream.WriteByte(what);
        if (what == failsAt) Fail(TyxError::CannotCreate);
        if (what == throwsAt) throw std::bad_alloc();
    }
    char failsAt = 0, throwsAt = 0;
};

}

TEST(PageExportContext, RendersAnObjectAsAPngInTheAskedColours)
{
    const Pictures folder;
    const HostDocument doc;
    TyxSetPenSize(doc, 0);
    TyxSetDocExportPictureResolution(doc, 100);
    TyxPicture(doc, 5.08, 2.54, -2.54, -1.27, folder.Make("a.png").c_str());
    const std::tuple<int, int, int, const char*> cases[] = {{24, 0, 32, "RGBY"},
        {32, 3, 32, "RGBY"},
        {16, 0, 32, "RGBY"},
        {8, 0, 8, "RGBY"},
        {4, 0, 8, "RGBY"},
        {1, 0, 1, "KKKW"},
        {24, 3, 8, "RGBY"},
        {24, 4, 8, "RGBY"},
        {24, 1, 1, nullptr}};
    RfwMemoryStream stream;
    for (const auto& [depth, dither, depthInQt, colors] : cases) {
        SCOPED_TRACE(depth * 10 + dither);
        TyxSetPictureExportColorDepth(doc, depth);
        TyxSetPictureExportDither(doc, dither);
        const std::string png = Outline(stream, doc.Data(), 2).RenderObjectToPng(doc.Last());
        const QImage image = QImage::fromData(QByteArray::fromStdString(png));
        ASSERT_EQ(image.size(), QSize(201, 101));
        EXPECT_EQ(image.depth(), depthInQt);
        EXPECT_EQ(image.logicalDpiX(), 100);
        if (!colors) continue;
        EXPECT_EQ(Quarters(image, 200, {0, 0, 2.54, 1.27}), colors);
    }
    TyxSetPictureExportColorDepth(doc, 7);
    Outline failing(stream, doc.Data());
    EXPECT_EQ(failing.RenderObjectToPng(doc.Last()), "");
    EXPECT_EQ(failing.ExportPageRange({}), TyxError::PictureNotExported);
}

TEST(PageExportContext, HearsOfEveryPageAndObjectUntilItFails)
{
    const Judges judges;
    const HostDocument doc(judges.Path("a.tyx"));
    TyxBox(doc, 1, 1, 2, 2);
    TyxAddBookmark(doc, nullptr, "");
    TyxPrint(doc, 1, 1, "[PAO]x");
    TyxPageBreak(doc);
    TyxEllipse(doc, 1, 1, 2, 2);
    TyxPie(doc, 1, 1, 2, 2, 0, 1);
    TyxAddBookmark(doc, nullptr, "");
    TyxPageBreak(doc);
    TyxPolygon(doc, 0);
    TyxPolyLine(doc, 0);
    doc.Mark(1);

    const std::tuple<char, char, const char*, int> cases[] = {
        {0, 0, "<1FOT,2EIo,3GPL.>\r\n", 0}, {'E', 0, "<1FOT,2E", 202}, {0, 'E', "<1FOT,2E", 1}, {'<', 0, "<", 202}};
    for (const auto& [failsAt, throwsAt, heard, error] : cases) {
        RfwMemoryStream stream;
        Outline context(stream, doc.Data());
        context.failsAt = failsAt;
        context.throwsAt = throwsAt;
        EXPECT_EQ(int(context.ExportPageRange({})), error);
        EXPECT_EQ(stream.GetBuffer(), heard);
        EXPECT_EQ(TyxGetCurrentPage(doc), 3);
    }
    RfwStaticMemoryStream readOnly("");
    EXPECT_EQ(Outline(readOnly, doc.Data()).ExportPageRange({}), TyxError::WriteFailed);
}
