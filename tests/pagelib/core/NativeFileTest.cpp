#include "HostDocument.h"
#include "Judges.h"
#include "pagelib/base/Crc32.h"
#include "pagelib/base/RfwMemoryStream.h"
#include "pagelib/core/objects/Frame.h"
#include <cstring>
#include <gtest/gtest.h>
#include <random>

using namespace tyx;
using namespace std::literals;

namespace {

std::string Numbers(std::initializer_list<std::int64_t> values)
{
    RfwMemoryStream bytes;
    for (const auto value : values) bytes.WriteInt32(std::int32_t(value));
    return std::string(bytes.GetBuffer());
}

std::string Zeros(int count) { return std::string(count, '\0'); }

std::string Sealed(std::string file)
{
    return file.size() < 240 ? file
                             : file.replace(4, 4, Numbers({Crc32Update(std::string_view(file).substr(12, 228))}));
}

std::string With(std::string file, int at, std::int64_t value) { return Sealed(file.replace(at, 4, Numbers({value}))); }

std::string OneLine()
{
    const HostDocument doc;
    TyxSetCompression(doc, 0);
    TyxLine(doc, 1, 2, 3, 4);
    return doc.Bytes(TYX_TYPE_NATIVE);
}

/// One landscape page with a box, in tenths of a millimetre.
std::string OldFile(int version)
{
    const std::string options = version == 0 ? ""
                                             : Numbers({0x23061967, 2000, 0}) + Zeros(3) + Numbers({0, 1}) +
                                                   "\1\1\1\1" + Numbers({0, 5, 6, 0, 0, 0, 1, 0, 0, 0});
    const std::string start = Numbers({0x24061967 + version}) + (version >= 2 ? Numbers({0, 0xFFA5AABE}) : "");
    const int page = int(start.size() + 40 + options.size());
    const std::string file = start + Numbers({1, page, page, 200, 200, 2770, 1900, 2970, 2100, 1 << 13}) + options +
                             Numbers({0, 0, 100, 100, 2000, 2000, 0, 0, 0, 0}) +
                             (version >= 1 ? Numbers({1, 2970, 2100, 255}) : "") + '\x13' +
                             Numbers({100, 200, 300, 400}) + (version >= 1 ? Numbers({8}) : "") + "\5\0\2"s +
                             Numbers({0xFF, 0xFF00}) + "\0\1\xFF"s + Numbers({0}) + Zeros(64);
    return version >= 2 ? Sealed(file) : file;
}

}

TEST(PageNativeFile, EveryByteOfAFileWithOneLine)
{
    const std::string margins = Numbers({200000, 200000, 1900000, 2770000}),
                      line = Numbers({100000, 200000, 300000, 400000});
    const std::string header = Numbers({0x2406196B, 0, 0xFFA5AABE, 1, 135, 0, 135, 0}) + margins +
                               Numbers({2100000, 2970000, 0, 0x23061967, 3000, 0}) + Zeros(3) + Numbers({0xE6E6E6, 1}) +
                               "\1\1\1\1" + Numbers({0, 0, 0, 256, 0, 0, 1}) + Zeros(20);
    const std::string page = Zeros(16) + margins + line + Numbers({0, 2100000, 2970000, -1, 176, 0, 48, 0, 0, 0});
    const std::string objects = '\x11' + line + Zeros(4) + line + Numbers({3000}) + Zeros(5) + Zeros(2);

    const std::string file = OneLine();
    EXPECT_EQ(file, Sealed(header + page + objects + Zeros(128)));
    EXPECT_EQ(file.size(), 399u);
    EXPECT_TRUE(file.starts_with("\x6B\x19\x06\x24\x45\x84\xA9\x80\xBE\xAA\xA5\xFF"));
}

TEST(PageNativeFile, EachFaultHasItsCode)
{
    const std::string good = OneLine();
    const std::tuple<const char*, std::string, int> cases[] = {
        {"nothing", "", 201},
        {"version 5", With(good, 0, 0x2406196C), 201},
        {"second magic", With(good, 60, 1), 201},
        {"level 3001", With(good, 64, 3001), 201},
        {"level 2999", With(good, 64, 2999), 0},
        {"changed header", std::string(good).replace(100, 1, "x"), 1},
        {"checksum longer than the file", With(good, 8, 0), 1},
        {"changed spare room", std::string(good).replace(300, 1, "x"), 0},
        {"more pages than there are", With(good, 12, INT32_MAX), 204},
        {"pages in a circle", With(With(good, 12, INT32_MAX), 143, 135), 204},
        {"a page beyond the end", With(good, 16, 5000), 204},
        {"blocks in a circle", With(good, 215, 199), 204},
        {"a huge block", With(With(good, 203, 1), 211, 1), 204},
        {"a cut record", With(good, 207, 20), 204},
        {"not compressed, though said to be", With(good, 99, 256 | 16), 204},
    };
    for (const auto& [what, bytes, error] : cases) {
        const HostDocument doc;
        EXPECT_EQ(doc.Read(bytes), error == 0) << what;
        EXPECT_EQ(TyxGetLastError(doc), error) << what;
        EXPECT_EQ(doc.Marks(), std::vector{error ? 0 : 1}) << what;
    }
}

TEST(PageNativeFile, AnEmbeddedFileBetweenTheObjectsIsSkipped)
{
    std::string file = OneLine();
    file.insert(223, "\2\0"s + Numbers({3, 0}) + "\x11\x11\x11");
    const HostDocument doc;
    EXPECT_TRUE(doc.Read(With(file, 207, 48 + 13)));
    EXPECT_EQ(doc.Marks(), std::vector{1});
}

TEST(PageNativeFile, OldVersionsAreReadAndNeverChanged)
{
    for (const int version : {0, 1, 2, 3}) {
        SCOPED_TRACE(version);
        const Judges judges;
        judges.Put("old.tyx", OldFile(version));
        {
            const HostDocument doc(judges.Path("old.tyx"));
            ASSERT_NE(TyxHandle(doc), nullptr);
            const Frame& box = doc.Last<Frame>();
            EXPECT_EQ(box.rect, (Rect{100000, 200000, 300000, 400000}));
            EXPECT_EQ(
                std::tuple(box.pen.size, box.pen.style, box.fill.color, box.middle), std::tuple(5000, 2, 0xFF00u, 101));
            EXPECT_EQ(box.flags, version ? 8u : 0u);
            EXPECT_EQ(box.GetBoundingRect().left, 95000); // the pen lies outside
            EXPECT_EQ(TyxGetPageWidth(doc), 29.7);
            EXPECT_EQ(TyxGetPageOrientation(doc), TYX_LANDSCAPE);
            EXPECT_EQ(TyxGetPaperBin(doc), -1);
            EXPECT_EQ(TyxGetEngineRenderMode(doc), 0);
            EXPECT_EQ(doc.Data().settings.outRect.right, 2770000);
            EXPECT_EQ(TyxPageBreak(doc), 0);
            EXPECT_EQ(TyxGetLastError(doc), 205);
        }
        const HostDocument other;
        EXPECT_EQ(TyxWriteDoc(other, judges.Path("old.tyx").c_str()), 0);
        EXPECT_EQ(TyxGetLastError(other), 205);
        EXPECT_EQ(judges.Get("old.tyx"), OldFile(version));
    }
}

TEST(PageNativeFile, WhatIsDrawnOnAReadOnlyFileIsExportedButNotStored)
{
    const Judges judges;
    const std::string path = judges.Path("a.tyx");
    HostDocument(path).MarkPages({1, 2});
    const std::string before = judges.Get("a.tyx");
    {
        const HostDocument doc(path, TYX_OPEN_READ_ONLY), second(path, TYX_OPEN_READ_ONLY);
        TyxClearPage(doc);
        doc.Mark(7);
        EXPECT_EQ(doc.Marks(), (std::vector{7, 2}));
        EXPECT_EQ(second.Marks(), (std::vector{1, 2}));
        EXPECT_FALSE(doc.Read(OneLine()));
        EXPECT_EQ(TyxGetLastError(doc), 205);
    }
    EXPECT_EQ(judges.Get("a.tyx"), before);
}

TEST(PageNativeFile, ADocumentOnAFileKeepsItsOwnFormatWhenItReadsAnother)
{
    const Judges judges;
    const std::string path = judges.Path("a.tyx");
    {
        const HostDocument doc(path);
        doc.Mark(5);
        EXPECT_TRUE(doc.Read(With(OneLine(), 111, 0))); // not compressed, and protected
        EXPECT_TRUE(doc.Read(OldFile(3)));
    }
    const HostDocument doc(path);
    EXPECT_EQ(doc.Marks(), (std::vector{5, 1, 1}));
    EXPECT_EQ(TyxGetEditProtection(doc), 1);
    EXPECT_EQ(TyxPageBreak(doc), 1);
}

TEST(PageNativeFile, CutAndChangedFilesGiveAnErrorOrADocument)
{
    const Judges judges;
    std::mt19937 random(22);
    for (const int compression : {0, 1}) {
        const HostDocument original;
        TyxSetCompression(original, compression);
        for (int page = 0; page < 2; ++page) {
            TyxSetBkgMode(original, page ? TYX_BKG_GRADIENT_RECT : TYX_BKG_SOLID);
            TyxAddPolyPoint(original, TyxPolygon(original, 1), 1, 1);
            TyxWriteBox(original, 1, 1, 9, 9, "[J SH HSC]some words\nto break");
            TyxEllipse(original, 1, 1, 5, 5);
            TyxPie(original, 1, 1, 5, 5, 10, 2000);
            TyxLine(original, 1, 1, 5, 5);
            TyxPageBreak(original);
        }
        const std::string good = original.Bytes(TYX_TYPE_NATIVE);
        for (std::size_t round = 0; round < 3 * good.size(); round += 3) {
            std::string bytes = good.substr(0, round);
            for (int count = round < good.size() ? 0 : 1 + random() % 4; count > 0; --count)
                bytes = With(bytes,
                    random() % (bytes.size() - 4),
                    std::array<std::int64_t, 4>{-1, INT32_MAX, INT32_MIN, std::int64_t(random())}[random() % 4]);
            const HostDocument doc;
            if (doc.Read(bytes)) doc.PdfPages();
            const int error = TyxGetLastError(doc);
            ASSERT_TRUE(error == 0 || error == 1 || error == 201 || error == 204) << round << ": " << error;
        }
    }
}
