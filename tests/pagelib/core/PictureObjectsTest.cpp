#include "pagelib/base/Crc32.h"
#include "pagelib/base/RfwCompressedStream.h"
#include "pagelib/base/RfwMemoryStream.h"
#include "pagelib/core/objects/ObjectStream.h"
#include "pagelib/core/objects/TyxPicture.h"
#include "Pictures.h"
#include <filesystem>
#include <gtest/gtest.h>
#include <QPainter>

using namespace tyx;

// Packed DIBs of 2 by 2 pixels in 32 bits, whose fourth byte is padding.
extern "C" {
extern const std::uint32_t BITMAP_LOGO[] = {40, 2, 2, 1 | 32 << 16, 0, 0, 0, 0, 0, 0, 0xFF, 0xFFFF00, 0xFF0000, 0xFF00};
extern const std::uint32_t BITMAP_12[] = {40, 2, 2, 1 | 32 << 16, 0, 0, 0, 0, 0, 0, 0xFF0000, 0xFF00, 0xFF, 0xFFFF00};
}

TEST(PagePictureObject, TakesTheRoomThatItsRectangleAndFlagsLeave)
{
    const Pictures folder;
    const std::string path = folder.Make("a.png", "-scale 600x300 -units PixelsPerInch -density 300");
    const std::string uneven = folder.Make("b.png", "-scale 600x300 -units PixelsPerInch -density 300x150");
    const struct {
        double right, bottom;
        int flags, rotation;
        Size size;
        const std::string& file;
    } cases[] = {
        {TYX_FREE, TYX_FREE, KeepAspect, 0, {508000, 254000}, path},
        {-10, TYX_FREE, KeepAspect, 0, {1000000, 500000}, path},
        {-10, TYX_FREE, 0, 0, {1000000, 254000}, path},
        {TYX_FREE, -1, KeepAspect, 0, {200000, 100000}, path},
        {-10, -10, KeepAspect, 0, {1000000, 1000000}, path},
        {-10, -10, BestFit, 0, {1000000, 500000}, path},
        {-10, -1, BestFit, 0, {200000, 100000}, path},
        {-10, -1, BestFit, 900, {100000, 200000}, path},
        {TYX_FREE, TYX_FREE, Scale2Gray, 2700, {254000, 508000}, path},
        {TYX_FREE, TYX_FREE, 0, 0, {508000, 508000}, uneven},
        {TYX_FREE, TYX_FREE, X2YResolution, 0, {508000, 254000}, uneven},
    };
    for (const auto& row : cases) {
        const HostDocument doc;
        doc.Data().state.picture.flags = std::uint16_t(row.flags);
        TyxSetRotation(doc, row.rotation);
        EXPECT_DOUBLE_EQ(TyxPicture(doc, 2, 2, row.right, row.bottom, row.file.c_str()), 2 + row.size.height / 1e5);
        EXPECT_EQ(doc.Last().rect, (Rect{0, 0, row.size.width, row.size.height}.Moved(200000, 200000))) << &row - cases;
        EXPECT_EQ(doc.Last<CTyxPicture>().unscaled, row.right == row.bottom && row.right == double(TYX_FREE));
    }
}

TEST(PagePictureObject, OneThatCannotBeLoadedIsACrossedBox)
{
    const Pictures folder;
    const HostDocument doc, copy;
    EXPECT_EQ(TyxPicture(doc, 2, 2, TYX_FREE, TYX_FREE, folder.Path("missing.png").c_str()), 3);
    EXPECT_EQ(TyxGetLastError(doc), 300);
    EXPECT_TRUE(Contains(doc.PdfPages(), "2000 27700 m\n3001 26699 l"));
    ASSERT_TRUE(copy.Read(doc.Bytes(TYX_TYPE_NATIVE)));
    EXPECT_EQ(copy.PdfPages(), doc.PdfPages());

    TyxPicture(doc, 2, 2, 3, 3, nullptr);
    TyxPictureDIB(doc, 2, 2, 3, 3, nullptr);
    TyxPictureStream(doc, nullptr, 2, 2, 3, 3, nullptr);
    TyxPictureResName(doc, 2, 2, 3, 3, nullptr, nullptr);
    TyxPictureResID(doc, 2, 2, 3, 3, nullptr, 13);
    for (const auto& object : doc.Data().layout.GetPage().objects)
        EXPECT_FALSE(static_cast<CTyxPicture&>(*object).image);

    char types[16];
    TyxGetPictureTypes(doc, types, sizeof types);
    EXPECT_STREQ(types, "*.BMP;*.GIF;*.P");
    EXPECT_EQ(TyxGetLastError(doc), 0);

    folder.Make("a.png");
    TyxPictureStream(doc, StreamOf(doc, folder.Get("a.png").substr(0, 60)), 2, 2, 3, 3, "cut.png");
    EXPECT_EQ(TyxGetLastError(doc), 0);
    EXPECT_TRUE(Contains(doc.PdfPages(), "/Width 1\n/Height 1\n/BitsPerComponent 1\n/ColorSpace/DeviceGray\n"));
}

TEST(PagePictureObject, FromMemoryAndFromResourcesSurviveInANativeFile)
{
    const Pictures folder;
    folder.Make("a.png", "-flop");
    for (const int embedded : {0, 1}) {
        const HostDocument doc, copy;
        TyxSetPictureEmbedInDoc(doc, embedded);
        TyxPictureResName(doc, 2, 2, -2, -2, nullptr, "logo");
        TyxPictureResID(doc, 5, 2, -2, -2, nullptr, 0x1000C);
        TyxPictureDIB(doc, 8, 2, -2, -2, BITMAP_LOGO);
        TyxPictureStream(doc, StreamOf(doc, folder.Get("a.png")), 11, 2, -2, -2, nullptr);
        ASSERT_TRUE(copy.Read(doc.Bytes(TYX_TYPE_NATIVE)));
        EXPECT_EQ(copy.PdfPages(), doc.PdfPages());
        std::string colors;
        for (const double left : {2, 5, 8, 11}) colors += Quarters(PaintedPage(copy, 30), 30, {left, 2, 2, 2}) + ' ';
        EXPECT_EQ(colors, "RGBY BYRG RGBY GRYB ");
    }
}

TEST(PageFileDictionary, HoldsEachPictureOnceInTheStoredLayout)
{
    const Pictures folder;
    const std::string path = folder.Make("a.png"), png = folder.Get("a.png");
    const HostDocument doc;
    for (int page = 0; page < 3; ++page, TyxPageBreak(doc)) TyxPicture(doc, 2, 2, -4, -4, path.c_str());
    ASSERT_TRUE(TyxWriteDoc(doc, folder.Path("a.tyx").c_str()));
    ASSERT_TRUE(TyxWriteDoc(doc, folder.Path("a.tyx").c_str())); // which appends
    const std::string file = folder.Get("a.tyx");
    EXPECT_EQ(CountOf(file, png), 1);

    RfwStaticMemoryStream in(file);
    in.SeekSet(127);
    const std::int64_t record = in.ReadInt64();
    in.SeekSet(record);
    EXPECT_EQ(in.ReadInt16(), 2);
    const std::int64_t length = in.ReadInt64();
    EXPECT_EQ(in.ReadInt64(), 0);
    RfwCompressedStream entries(in, RfwCompressedStream::Mode::Decompress);
    EXPECT_EQ(entries.ReadInt32(), 21);
    const std::int64_t block = entries.ReadInt64();
    EXPECT_EQ(entries.ReadString(), "a.png");
    EXPECT_EQ(std::uint32_t(entries.ReadInt32()), Crc32Update(png));
    EXPECT_EQ(entries.BytesLeft(), 0);
    entries.Finish();
    EXPECT_EQ(length, in.Tell() - record + 2);
    in.SeekSet(block);
    EXPECT_EQ(in.ReadInt16(), 2);
    EXPECT_EQ(in.ReadText(in.ReadInt64()), png);

    const std::string circle = std::string(file).replace(record + 10, 8, file.substr(127, 8));
    const HostDocument reader;
    EXPECT_FALSE(reader.Read(circle));
    EXPECT_EQ(TyxGetLastError(reader), 204);
}

TEST(PageFileDictionary, GrowsWithEachSessionAndOutlivesThePicturesFiles)
{
    const Pictures folder;
    const HostDocument expected;
    for (const char* name : {"a.png", "b.bmp", "c.jpg"}) {
        const HostDocument onFile(folder.Path("a.tyx"));
        const std::string path = folder.Make(name);
        for (int twice = 0; twice < 2; ++twice) {
            TyxPageBreak(onFile);
            TyxPicture(onFile, 2, 2, -4, -4, name); // beside the document
            TyxPageBreak(expected);
            TyxPictureStream(expected, StreamOf(expected, folder.Get(name)), 2, 2, -4, -4, name);
        }
        TyxGotoPage(onFile, 2);
        onFile.Mark(1); // a page is written again with what it has read
        TyxGotoPage(expected, 2);
        expected.Mark(1);
        TyxGotoPage(onFile, 1);
        std::filesystem::remove(path);
        EXPECT_EQ(onFile.PdfPages(), expected.PdfPages()) << name;
    }
    EXPECT_EQ(CountOf(folder.Get("a.tyx"), "IHDR"), 1);
    const HostDocument reader;
    ASSERT_TRUE(TyxReadDoc(reader, folder.Path("a.tyx").c_str()));
    std::filesystem::remove(folder.Path("a.tyx"));
    EXPECT_EQ(reader.PdfPages(), expected.PdfPages());
}

TEST(PageFileDictionary, KeepsItsPicturesWhenItsOpenFileIsRenamed)
{
    const Pictures folder;
    {
        const HostDocument onFile(folder.Path("a.tyx"));
        TyxPictureDIB(onFile, 2, 2, -4, -4, BITMAP_LOGO);
        TyxPageBreak(onFile);
        std::filesystem::rename(folder.Path("a.tyx"), folder.Path("b.tyx"));
        TyxGotoPage(onFile, 1);
        TyxLine(onFile, 1, 1, 2, 1); // so that the page is written again
    }
    const HostDocument reopened(folder.Path("b.tyx"));
    std::filesystem::remove(folder.Path("b.tyx"));
    EXPECT_EQ(Quarters(PaintedPage(reopened, 30), 30, {2, 2, 4, 4}), "RGBY");
}

TEST(PagePictureObject, OneWhoseFileWasRewrittenIsNotStoredAsTheNewOne)
{
    const Pictures folder;
    const HostDocument doc, copy;
    TyxPicture(doc, 2, 2, -4, -4, folder.Make("a.png").c_str());
    TyxPicture(doc, 8, 2, -4, -4, folder.Make("a.png", "-flip -scale 50%").c_str());
    EXPECT_EQ(CountOf(doc.PdfPages(), "/Subtype/Image"), 1); // and a crossed box
    ASSERT_TRUE(copy.Read(doc.Bytes(TYX_TYPE_NATIVE)));
    EXPECT_FALSE(static_cast<CTyxPicture&>(*copy.Data().layout.GetPage().objects.at(0)).image);
    EXPECT_EQ(Quarters(PaintedPage(copy, 30), 30, {8, 2, 4, 4}), "BYRG");
}

TEST(PagePictureObject, OneThatIsNotEmbeddedIsFoundByItsName)
{
    const Pictures folder;
    const std::string deep = std::string(200, 'd') + '/' + std::string(200, 'e');
    folder.Run("mkdir -p " + deep);
    const HostDocument doc;
    TyxSetCompression(doc, 0);
    TyxSetPictureEmbedInDoc(doc, 0);
    TyxPicture(doc, 2, 2, -4, -4, folder.Make(deep + "/ete.png").c_str());
    ASSERT_TRUE(TyxWriteDoc(doc, folder.Path("a.tyx").c_str()));
    const std::string file = folder.Get("a.tyx");
    const size_t name = file.find("e\\ete.png");
    ASSERT_NE(name, file.npos);
    EXPECT_FALSE(Contains(file, "IHDR"));

    folder.Run("mv " + deep + "/ete.png " + deep + "/Été.PNG");
    const auto read = [&](const char* storedName) {
        folder.Put("b.tyx", std::string(file).replace(name + 1, 8, storedName));
        const HostDocument reader;
        TyxReadDoc(reader, folder.Path("b.tyx").c_str());
        EXPECT_EQ(!reader.Last<CTyxPicture>().image, TyxGetLastError(reader) != 0);
        return TyxGetLastError(reader);
    };
    EXPECT_EQ(read("/\xE9t\xE9.png"), 0);
    EXPECT_EQ(read("\\ete.png"), 300);
}

TEST(PagePictureObject, AnOldFileHoldsItsBitmapInThePage)
{
    RfwMemoryStream old;
    old.WriteByte(21);
    old.WriteRect({200, 200, 400, 400});
    old.WriteText(std::string(4 + 7 + 11 + 4, '\0')); // flags, pen, fill, and a name of no length
    for (const int word : {96, 96, int(EmbedInDoc), 2, 2}) old.WriteInt16(std::int16_t(word));
    old.WriteByte(2);
    old.WriteInt32(1);
    old.WriteByte(0);
    old.WriteInt16(1800);
    old.WriteInt32(sizeof BITMAP_LOGO);
    old.WriteInt16(0);
    old.Write(BITMAP_LOGO, sizeof BITMAP_LOGO);
    old.WriteInt16(0);
    old.SeekSet(0);
    const HostDocument doc;
    auto objects = ReadObjects({{3, 2000}, old, doc.Data()});
    ASSERT_TRUE(old.IsGood());
    static_cast<Frame&>(*objects.at(0)).fill = {};
    doc.Data().layout.Append(std::move(objects.at(0)));
    EXPECT_EQ(Quarters(PaintedPage(doc, 30), 30, {2, 2, 2, 2}), "YBGR");
}

TEST(PageUserDrawnObject, TheFirstOneHasItsTextsToo) // in a process without an application object
{
    const Pictures folder;
    const auto write = [&] {
        const HostDocument doc;
        TyxSetMsgCallback(doc, [](int32_t message, int32_t, TyxHandle doc) {
            if (message == TYX_MSG_UDO_PAINT) static_cast<QPainter*>(TyxGetUDODC(doc))->drawText(40, 40, "Bonjour");
            return 0;
        });
        TyxSetPenSize(doc, 0);
        TyxCreateUDO(doc, 2, 2, -4, -2, 0);
        return folder.PdfPage(doc, 100);
    };
    const QImage first = write();
    QImage paper = first;
    paper.fill(Qt::white);
    EXPECT_NE(first, paper);
    EXPECT_EQ(first, write());
}

TEST(PageUserDrawnObject, IsPaintedByTheHostOnEveryDevice)
{
    static std::vector<std::vector<int>> asked;
    asked.clear();
    const auto host = [](int32_t message, int32_t, TyxHandle doc) {
        if (message != TYX_MSG_UDO_PAINT) return 0;
        TyxRect rect;
        TyxGetUDODrawRect(doc, &rect);
        asked.push_back({TyxGetUDOlParam(doc),
            rect.left,
            rect.top,
            rect.right,
            rect.bottom,
            int(TyxGet(doc, -108)),
            TyxGetUDOIsPrinting(doc),
            TyxGetUDOIsExporting(doc),
            TyxGetUDODpiX(doc),
            TyxGetUDODpiY(doc)});
        auto& painter = *static_cast<QPainter*>(TyxGetUDODC(doc));
        painter.fillRect(-9999, -9999, 9999 + (rect.left + rect.right) / 2, 99999, Qt::red);
        painter.drawText(rect.left, rect.top, "text needs an application");
        return 0;
    };
    const Pictures folder;
    const HostDocument placed, doc;
    TyxSetPenSize(placed, 0);
    TyxCreateUDO(placed, 2.54, 2.54, -2.54, -1.27, -77);
    ASSERT_TRUE(doc.Read(placed.Bytes(TYX_TYPE_NATIVE)));
    EXPECT_TRUE(Contains(doc.PdfPages(), "2540 27160 m\n5081 25889 l")) << "crossed without a host";

    TyxSetMsgCallback(doc, host);
    for (const QImage& page : {folder.PdfPage(doc, 100), PaintedPage(doc, 100, true)}) {
        EXPECT_EQ(Quarters(page, 100, {2.54, 2.54, 2.54, 1.27}), "RWRW");
        EXPECT_EQ(Quarters(page, 100, {1, 1, 3, 8}), "WRWW") << "clipped";
    }
    EXPECT_TRUE(Contains(folder.Get("a.pdf"), "/Width 300\n/Height 150\n"));
    const decltype(asked) expected{
        {-77, 0, 0, 300, 150, 300, 0, 2, 300, 300}, {-77, 100, 100, 200, 150, 100, 1, 0, 100, 100}};
    EXPECT_EQ(asked, expected);
    EXPECT_EQ(TyxGetUDODC(doc), nullptr);
}
