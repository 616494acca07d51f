#include "Fixture.h"
#include "metafile/Recording.h"
#include <random>

namespace {

constexpr qint64 red = 0x0000FF, green = 0x00FF00, blue = 0xFF0000, stock = 0x80000000;

// The colours in the middle of each square of ten pixels, row after row.
QString Sketch(const QByteArray& file)
{
    static const QMap<QRgb, char> letters = {
        {0xFFFFFFFF, '.'}, {0xFF000000, '#'}, {0xFFFF0000, 'r'}, {0xFF00FF00, 'g'}, {0xFF0000FF, 'b'}};
    const auto [picture, whole] = Play(file, {40, 30});
    QStringList rows(3);
    for (int y = 0; y < 3; ++y)
        for (int x = 0; x < 4; ++x) rows[y] += letters.value(picture.pixel(10 * x + 5, 10 * y + 5), '?');
    return rows.join(' ') + (whole ? "" : " broken");
}

QRect Inked(const QImage& picture, QRgb ink = 0xFF000000)
{
    QRect box;
    for (int y = 0; y < picture.height(); ++y)
        for (int x = 0; x < picture.width(); ++x)
            if (picture.pixel(x, y) == ink) box |= QRect(x, y, 1, 1);
    return box;
}

testing::AssertionResult IsNear(const QRect& a, const QRect& b)
{
    const int distance =
        std::max((a.topLeft() - b.topLeft()).manhattanLength(), (a.bottomRight() - b.bottomRight()).manhattanLength());
    return testing::AssertionResult(distance <= 3) << qPrintable(QDebug::toString(a));
}

// ---- Records of an EMF

const Records blackShapes = {{37, stock + 4}, {37, stock + 8}};
const Record everything = {43, -1000, -1000, 1000, 1000};

Record Points(int type, const Record& coordinates)
{
    return Record{type, 0, 0, 0, 0, coordinates.size() / 2} + coordinates;
}

Records Pen(qint64 style, qint64 width, const Record& dashes = {})
{
    return {Record{95, 1, 0, 0, 0, 0, style | 0x10000, width, 0, red, 0, dashes.size()} + dashes, {37, 1}};
}

Records Font(qint64 height, int angle = 0, int width = 0)
{
    return {Record{82, 2, height, width, angle, 0, 700, 0, 0} + Record(16), {37, 2}, {18, 1}};
}

Record ShortText(int x, int y, const Record& characters, qint64 count, qint64 options = 0x100)
{
    return Record{108, x, y, count, options, 1, 0, 0} + characters;
}

// Two boxes, in a record that holds some fields before them.
Record Region(int type, const Record& fields = {})
{
    return Record{type, 0, 0, 0, 0, 64} + fields + Record{32, 1, 2, 32, 0, 0, 0, 0, 0, 0, 40, 10, 0, 10, 30, 30};
}

Record Text(int x, int y, const Record& advances = {}) // "HH"
{
    return Record{84, 0, 0, 0, 0, 1, 0, 0, x, y, 2, 76, 0, 0, 0, 0, 0, 80, 0x480048} + advances;
}

Record Bitmap(int width, int height, int bits, int compression, const Record& palette)
{
    return Record{40, width, height, 1 | bits << 16, compression, 0, 0, 0, compression == 3 ? 0 : palette.size(), 0} +
           palette;
}

// Its first four columns and three stored rows, over the whole picture.
Record Stretched(const Record& header, const Record& rows, qint64 operation = 0xCC0020)
{
    const qint64 size = 4 * header.size();
    return Record{81, 0, 0, 0, 0, 0, 0, 0, 0, 4, 3, 80, size, 80 + size, 4 * rows.size(), 0, operation, 40, 30} +
           header + rows;
}

}

TEST(Metafile, TellsItsSizeFromTheHeaderAlone)
{
    const auto wmf = CMetafile::Read(Wmf({40, 30}, {}).left(CMetafile::headerSize));
    const auto emf = CMetafile::Read(Emf({40, 30}, {}).left(CMetafile::headerSize));
    ASSERT_TRUE(wmf && emf);
    EXPECT_EQ(
        std::tuple(wmf->GetKind(), wmf->GetSize(), wmf->GetXDPI()), std::tuple(CMetafile::Wmf, QSize(40, 30), 96));
    EXPECT_EQ(
        std::tuple(emf->GetKind(), emf->GetSize(), emf->GetYDPI()), std::tuple(CMetafile::Emf, QSize(40, 30), 254));
    EXPECT_FALSE(CMetafile::Read(Wmf({40, 30}, {}).left(39)));
    EXPECT_FALSE(CMetafile::Read(Packed(Record(30, 1), 4)));
}

TEST(Metafile, PlaysTheRecordsOfAnEmf)
{
    const Record nested = {8, 0, 0, 0, 0, 2, 8, 4, 4, 0, 0, 40, 0, 40, 30, 0, 30, 10, 10, 30, 10, 30, 20, 10, 20};
    const Record redBrush = {39, 3, 0, red, 0};
    const Records triangle = {{59}, {27, 0, 0}, {54, 42, 0}, Points(6, {0, 32}), {61}, {60}};
    const std::tuple<const char*, Records, const char*> cases[] = {
        {"rectangle", {{43, 10, 0, 30, 20}}, ".##. .##. ...."},
        {"ellipse", {{42, 0, 2, 40, 28}}, ".##. #### .##."},
        {"round rectangle", {{44, 0, 2, 40, 28, 40, 26}}, ".##. #### .##."},
        {"pie", {{47, -20, -20, 60, 60, 60, 20, 20, 0}}, "..## ..## ...."},
        {"clockwise pie", {{57, 2}, {47, -20, -20, 60, 60, 60, 20, 20, 0}}, "##.. ##.. ####"},
        {"chord", {{46, -20, -30, 60, 50, 60, 10, -20, 10}}, "#### .... ...."},
        {"short points", {{86, 0, 0, 0, 0, 3, 0, 42, 32 << 16}}, "###. ##.. #..."},
        {"alternate fill", {nested}, "#### #..# ####"},
        {"winding fill", {{19, 2}, nested}, "#### #### ####"},
        {"path", triangle + Records{{62}}, "###. ##.. #..."},
        {"aborted path", triangle + Records{{68}, {62}}, ".... .... ...."},
        {"curve", Pen(0, 6) + Records{Points(2, {5, 25, 5, -2, 35, -2, 35, 25})}, ".rr. r..r r..r"},
        {"flat ends", Pen(0x200, 12) + Records{Points(4, {10, 15, 30, 15})}, ".... .rr. ...."},
        {"round ends", Pen(0, 14) + Records{Points(4, {10, 15, 30, 15})}, ".... rrrr ...."},
        {"own dashes", Pen(0x207, 6, {20, 10}) + Records{Points(4, {0, 5, 40, 5})}, "rr.r .... ...."},
        {"brush", {{39, 3, 0, green, 0}, {37, 3}, {40, 3}, {37, 9}, everything}, "gggg gggg gggg"},
        {"window", {{17, 8}, {10, 0, 3}, {9, 4, -3}, {11, 40, 30}, {43, 0, 0, 1, 1}}, ".... .... #..."},
        {"no window in text mode", {{9, 4, 3}, {11, 40, 30}, {43, 0, 0, 10, 10}}, "#... .... ...."},
        {"isotropic", {{17, 7}, {9, 1, 1}, {11, 40, 20}, {43, 0, 0, 1, 1}}, "##.. ##.. ...."},
        {"scaled viewport", {{17, 8}, {31, 20, 1, 20, 2}, {43, 0, 0, 1, 1}}, "##.. .... ...."},
        {"hundredths of a millimetre", {{17, 3}, {12, 10, 0}, {43, 0, 0, 200, -100}}, ".##. .... ...."},
        {"world",
            {{35, Float(10), 0, 0, Float(10), 0, 0}, {36, 0, Float(1), Float(-1), 0, Float(4), 0, 2}, {43, 0, 0, 2, 1}},
            "...# ...# ...."},
        {"clips", {{30, 10, 0, 40, 30}, {30, 0, 0, 40, 20}, {29, 20, 0, 30, 10}, everything}, ".#.# .### ...."},
        {"clips apart", {{30, 0, 0, 10, 10}, {30, 20, 0, 30, 10}, everything}, ".... .... ...."},
        {"clip path", triangle + Records{{67, 1}, everything}, "###. ##.. #..."},
        {"region", {{75, 64, 5, 32, 1, 2, 0, 0, 0, 0, 0, 0, 0, 10, 10, 20, 20, 40, 30}, everything}, "#... .... ..##"},
        {"moved clip", {{30, 0, 0, 10, 10}, {26, 20, 10}, everything}, ".... ..#. ...."},
        {"moved clip path", triangle + Records{{67, 1}, {26, 10, 0}, everything}, ".### .##. .#.."},
        {"filled region", {redBrush, Region(71, {3})}, "rrrr rrr. rrr."},
        {"framed region", {redBrush, Region(72, {3, 8, 8})}, "rrrr r.r. rrr."},
        {"inverted region", {{43, 0, 0, 10, 30}, Region(73)}, ".### .##. .##."},
        {"painted region", {Region(74)}, "#### ###. ###."},
        {"arc by its angle",
            Pen(0, 6) + Records{{27, 35, 25}, {41, 20, 15, 10, Float(0), Float(180)}},
            ".rr. .... ...r"},
        {"thin line after a gradient",
            {{20, 7}, {20, 13}, {37, stock + 7}, Points(4, {0, 5, 40, 5})},
            "#### .... ...."},
        {"mixed line",
            Pen(0, 6) + Records{{56, 0, 0, 0, 0, 5, 5, 5, 35, 5, 35, 15, 35, 25, 5, 25, 0x04040206, 5}},
            "rrrr r..r rr.."},
        {"short mixed line",
            Pen(0, 6) + Records{{92, 0, 0, 0, 0, 3, 0x50005, 0x50023, 0x190023, 0x030206}},
            "rrrr .rrr ...r"},
        {"restore",
            {{33}, {30, 0, 0, 10, 10}, {33}, {37, stock}, everything, {34, -2}, {43, 0, 20, 40, 30}},
            ".... .... ####"},
        {"restore of nothing", {{34, -1}, {34, INT_MIN}, {34, 5}, {999, 1}, everything}, "#### #### ####"},
        {"more points than bytes", {{3, 0, 0, 0, 0, 0x40000000, 0, 0, 40, 0, 0, 30}}, ".... .... ...."},
    };
    for (const auto& [name, records, sketch] : cases)
        EXPECT_EQ(Sketch(Emf({40, 30}, blackShapes + records)), sketch) << name;
}

TEST(Metafile, PlaysTheRecordsOfAWmf)
{
    const Records start = {{0x2FA, 5, 0, 0, 0, 0}, {0x12D, 0}, {0x2FC, 0, 0, 0, 0}, {0x12D, 1}}; // no pen, black brush
    const Record all = {0x41B, 30, 40, 0, 0};
    const Record region = {0x6FF, 0, 6, 0, 0, 0, 2, 2, 0, 0, 40, 20, 2, 0, 10, 0, 40, 2, 2, 10, 20, 0, 20, 2};
    const Record bitmap = {40, 0, 2, 0, 1, 0, 1, 24, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0xFFFF, 0, 0}; // red, blue
    const std::tuple<const char*, Records, const char*> cases[] = {
        {"rectangle", {{0x41B, 20, 30, 0, 10}}, ".##. .##. ...."},
        {"round rectangle", {{0x61C, 26, 40, 28, 40, 2, 0}}, ".##. #### .##."},
        {"pie", {{0x81A, 0, 20, 20, 60, 60, 60, -20, -20}}, "..## ..## ...."},
        {"line", {{0x2FA, 0, 6, 0, 255, 0}, {0x12D, 2}, {0x214, 15, 5}, {0x213, 15, 25}}, ".... rrr. ...."},
        {"window", {{0x20B, 3, 0}, {0x20C, -3, 4}, {0x41B, 1, 2, 0, 0}}, ".... .... ##.."},
        {"scaled window", {{0x410, 10, 1, 20, 1}, {0x41B, 1, 1, 0, 0}}, "##.. .... ...."},
        {"clip", {{0x1E}, {0x416, 10, 20, 0, 0}, all, {0x127, -1}, {0x41B, 30, 40, 20, 30}}, "##.. .... ...#"},
        {"lowest free number",
            {{0xF7}, {0x1F0, 2}, {0x1F0, 0}, {0x2FC, 0, 255, 0, 0}, {0x12D, 0}, all},
            "rrrr rrrr rrrr"},
        {"a palette takes a number", {{0xF7}, {0x2FC, 0, 255, 0, 0}, {0x12D, 3}, {0x12D, 900}, all}, "rrrr rrrr rrrr"},
        {"brush without bitmap", {{0x940, 0x21, 0xF0, 0, 0, 0, 10, 20, 10, 20}}, ".... ..## ...."},
        {"mirrored bitmap", {Record{0xB41, 0x20, 0xCC, 1, 2, 0, 0, 10, -40, 0, 40} + bitmap}, "bbrr .... ...."},
        {"bitmap set pixel by pixel", {Record{0xD33, 0, 1, 0, 0, 0, 1, 2, 5, 14} + bitmap}, ".b.. .... ...."},
        {"moved clip", {{0x416, 10, 10, 0, 0}, {0x220, 10, 20}, all}, ".... ..#. ...."},
        {"clip region", {region, {0x12C, 2}, all}, "#### ##.. ...."},
        {"no region to clip to", {region, {0x12C, 2}, {0x12C, 900}, all}, "#### #### ####"},
        {"painted region", {region, {0x12B, 2}}, "#### ##.. ...."},
        {"inverted region", {region, {0x12A, 2}}, "#### ##.. ...."},
        {"filled region", {region, {0x2FC, 0, 255, 0, 0}, {0x228, 2, 3}}, "rrrr rr.. ...."},
        {"framed region", {region, {0x2FC, 0, 255, 0, 0}, {0x429, 2, 3, 8, 8}}, "rrrr rr.. ...."},
        {"part of a bitmap", {Record{0xF43, 0x20, 0xCC, 0, 1, 1, 0, 1, 10, 20, 20, 0} + bitmap}, ".... .... bb.."},
    };
    for (const auto& [name, records, sketch] : cases) EXPECT_EQ(Sketch(Wmf({40, 30}, start + records)), sketch) << name;
    EXPECT_EQ(Sketch(Wmf({40, 30}, start + Records{{0x41B, 10, 10, 0, 0}, all}).chopped(8)), "#... .... .... broken");
}

// What is covered by half would stay behind as a thin line.
TEST(Metafile, FillsAShapeWithAGradientToThePixel)
{
    const Records gradient = {{20, 7}, {33}, {30, 100, 50, 317, 260}, {37, 3}, everything, {34, -1}};
    const Records stencil = {
        {20, 13}, {38, 4, 0, 0, 0, blue}, {37, 4}, {37, stock + 4}, {44, 100, 50, 317, 260, 90, 90}};
    const Record redBrush = {39, 3, 0, red, 0};
    const QByteArray file = Emf({400, 300}, Records{redBrush} + gradient + stencil + gradient);
    for (int width = 90; width < 150; ++width) {
        const QImage picture = Play(file, {width, 101}, true).picture;
        QSet<QRgb> colors;
        for (int y = 0; y < picture.height(); ++y)
            for (int x = 0; x < width; ++x) colors << picture.pixel(x, y);
        EXPECT_EQ(colors, (QSet<QRgb>{0xFFFFFFFF, 0xFFFF0000})) << width;
        EXPECT_EQ(picture.pixel(width / 2, 50), 0xFFFF0000);
    }
}

TEST(Metafile, DrawsBitmapsAndTheirMasks)
{
    const Record colors = {0xFF0000, 0x00FF00, 0x0000FF, 0}, blackAndWhite = {0, 0xFFFFFF};
    const Records onGreen = {{39, 1, 0, green, 0}, {37, 1}, everything};
    const std::tuple<const char*, Records, const char*> cases[] = {
        {"4 bits", {Stretched(Bitmap(4, 3, 4, 0, colors), {0x2301, 0, 0x1111})}, "gggg rrrr rgb#"},
        {"from the top", {Stretched(Bitmap(4, -3, 8, 0, colors), {0x03020100, 0, 0x01010101})}, "rgb# rrrr gggg"},
        {"runs",
            {Stretched(Bitmap(4, 3, 8, 1, colors), {0x0109, 0x00010200, 0x02010300, 0x01000003})},
            ".... .gb# gggg"},
        {"bit fields", {Stretched(Bitmap(4, 1, 16, 3, {0xF800, 0x7E0, 0x1F}), {0x07E0F800, 0x1F})}, ".... .... rgb#"},
        {"too few rows", {Stretched(Bitmap(4, 3, 8, 0, colors), {0, 0})}, ".... .... ...."},
        {"pixel by pixel",
            {Record{80, 0, 0, 0, 0, 3, 13, 0, 0, 4, 3, 76, 56, 132, 12, 0, 0, 3} + Bitmap(4, 3, 4, 0, colors) +
                Record{0x2301, 0, 0x1111}},
            ".... b... ...."},
        {"AND, then OR",
            onGreen + Records{Stretched(Bitmap(4, 1, 1, 0, blackAndWhite), {0xC0}, 0x8800C6),
                          Stretched(Bitmap(4, 1, 4, 0, colors), {0x3033}, 0xEE0086)},
            "gggg gggg gg#r"},
    };
    for (const auto& [name, records, sketch] : cases)
        EXPECT_EQ(Sketch(Emf({40, 30}, blackShapes + records)), sketch) << name;
}

TEST(Metafile, PlacesText)
{
    const Record onBaseLine = {22, 24};
    const Record symbol = Record{82, 2, -40, 0, 0, 0, 400, 2 << 24, 0, 0x790053, 0x62006D, 0x6C006F} + Record(13);
    const std::tuple<const char*, Records, QRect> cases[] = {
        {"base line", Font(-40) + Records{onBaseLine, Text(100, 100)}, {103, 72, 52, 28}},
        {"height of the line, from its top", Font(46) + Records{Text(100, 100)}, {103, 109, 53, 28}},
        {"centred", Font(-40) + Records{{22, 30}, Text(100, 100)}, {74, 72, 52, 28}},
        {"spaced, to the left", Font(-40) + Records{{22, 26}, Text(100, 100, {60, 30})}, {13, 72, 83, 28}},
        {"upwards", Font(-40, 900) + Records{onBaseLine, Text(100, 100)}, {72, 45, 28, 52}},
        {"narrow", Font(-40, 0, 10) + Records{onBaseLine, Text(100, 100)}, {101, 72, 27, 28}},
        {"no wider than its advances",
            Font(-40, 0, 30) + Records{onBaseLine, Text(100, 100, {29, 29})},
            {103, 72, 52, 28}},
        {"short", Font(-40) + Records{onBaseLine, ShortText(100, 100, {0x480048}, 2)}, {103, 72, 52, 28}},
        {"short, of bytes",
            Font(-40) + Records{onBaseLine, ShortText(100, 100, {0x4848}, 2, 0x300)},
            {103, 72, 52, 28}},
        {"wide blanks",
            Font(-40) + Records{{120, 60, 2}, onBaseLine, ShortText(60, 100, {0x200048, 0x48}, 3)},
            {63, 72, 93, 28}},
        {"one after the other",
            Font(-40) + Records{{22, 25}, {27, 10, 100}, Text(0, 0), Text(0, 0)},
            {13, 72, 110, 28}},
        {"downwards in a window that is upside down",
            Font(-40, 900) + Records{{17, 2}, onBaseLine, Text(100, -100)},
            {100, 103, 28, 52}},
        {"Symbol, numbered from 0 and from U+F000",
            {symbol, {37, 2}, {18, 1}, onBaseLine, ShortText(100, 100, {0xF0610061}, 2)},
            {102, 79, 48, 22}},
        {"upright in a window that is not",
            Font(-40) + Records{{17, 2}, onBaseLine, Text(100, -100)},
            {103, 72, 52, 28}},
    };
    for (const auto& [name, records, box] : cases)
        EXPECT_TRUE(IsNear(Inked(Play(Emf({200, 200}, records), {200, 200}).picture), box)) << name;
}

TEST(Metafile, SpacesTheTextOfAWmf)
{
    const Records font = {
        Record{0x2FB, -40, 0, 0, 0, 700, 0, 0, 0, 0} + Record(16), {0x12D, 0}, {0x102, 1}, {0x12E, 24}};
    const Records records = font + Records{{0x108, 10}, {0x20A, 2, 60}, {0x521, 3, 0x2048, 0x48, 100, 20}};
    EXPECT_TRUE(IsNear(Inked(Play(Wmf({200, 200}, records), {200, 200}).picture), {23, 72, 113, 28}));
}

TEST(Metafile, ChangesColoursEvenlyBetweenTheirPoints)
{
    const Record points = {0, 0, 0xFF00, 0, 40, 30, 0, 0xFF00, 0, 30, 0xFF00 << 16, 0}; // red, blue, green
    const std::tuple<int, Record, QPoint, QRgb> cases[] = {
        {0, {0, 1}, {10, 28}, 0xBF0040},
        {1, {0, 1}, {38, 7}, 0xBF0040},
        {2, {0, 1, 2}, {13, 19}, 0x555555},
        {2, {0, 1, 2}, {25, 10}, 0xFFFFFF},
    };
    for (const auto& [kind, corners, spot, color] : cases) {
        const Record record = Record{118, 0, 0, 0, 0, 3, 1, kind} + points + corners;
        const QRgb seen = Play(Emf({40, 30}, {record}), {40, 30}, true).picture.pixel(spot);
        for (int shift : {0, 8, 16}) EXPECT_NEAR(seen >> shift & 255, color >> shift & 255, 6) << kind;
    }
}

// The WMF carries the EMF within it; the plain one is what remains without that, and asks for wider letters.
TEST(Metafile, ShowsALogoThatADrawingProgramExported)
{
    const std::tuple<const char*, QPoint, QRgb> spots[] = {
        {"arch", {50, 35}, 0x0050C0},
        {"its hole", {50, 60}, 0xE0F0FF},
        {"disc", {150, 40}, 0xFFC000},
        {"its rim", {154, 5}, 0xC00000},
        {"line", {50, 150}, 0x008000},
        {"bitmap", {213, 3}, 0xFF0000},
        {"its lower row", {213, 37}, 0xFFFF00},
        {"masked bitmap", {240, 60}, 0x00A000},
        {"under its mask", {270, 60}, 0xE0F0FF},
    };
    for (const auto& [name, wordsWidth] : {std::pair{"logo.wmf", 122}, {"logo.emf", 122}, {"plain.wmf", 252}}) {
        SCOPED_TRACE(name);
        QFile file(TestFile("metafile/") + name);
        ASSERT_TRUE(file.open(QIODevice::ReadOnly));
        const auto [picture, whole] = Play(file.readAll(), {300, 180}, true);
        EXPECT_TRUE(whole);
        for (const auto& [what, spot, color] : spots) EXPECT_EQ(picture.pixel(spot) & 0xFFFFFF, color) << what;
        EXPECT_TRUE(IsNear(Inked(picture), {2, 103, wordsWidth, 22}));
        EXPECT_TRUE(IsNear(Inked(picture, 0xFF800080), {186, 129, 59, 43}));
    }
}

TEST(Metafile, StaysInItsRectangleAndLeavesThePainterAsItWas)
{
    QImage picture(100, 100, QImage::Format_RGB32);
    picture.fill(Qt::white);
    QPainter painter(&picture);
    painter.scale(2, 2);
    painter.setClipRect(0, 0, 25, 50);
    const Records records = blackShapes + Records{{33}, {30, 0, 0, 5, 5}, everything, {75, 0, 5}, everything};
    EXPECT_TRUE(CMetafile::Read(Emf({40, 30}, records))->Play(painter, {10, 10, 30, 20}));
    EXPECT_EQ(Inked(picture), QRect(20, 20, 30, 40));
    painter.fillRect(0, 0, 50, 50, Qt::red);
    EXPECT_EQ(Inked(picture, 0xFFFF0000), QRect(0, 0, 50, 100));
}

// Each of these would keep the painter busy for minutes or fill the memory, and so end in the test's time limit.
static QList<std::tuple<const char*, Records, bool>> Burdens() // and whether it is played to its end
{
    std::mt19937 random(1);
    Record scribble(100'000);
    for (qint64& coordinate : scribble) coordinate = random() % 4000;
    const Record diagonal = Points(4, {INT_MIN, INT_MIN, INT_MAX, INT_MAX});
    const Record runs = Stretched(Bitmap(4000, 4000, 8, 1, {0}), Record(32'000, 0x0100));
    return {
        {"a long line of short dashes", Pen(7, 1, {1, 0}) + Records{diagonal}, true},
        {"a wide pen", Pen(1, UINT_MAX) + Records{diagonal, {42, INT_MIN, 0, INT_MAX, 1}}, true},
        {"a tall font", Font(INT_MIN, 0, INT_MAX) + Records{Text(0, 0, {INT_MAX, INT_MIN})}, true},
        {"no number", {{35, Float(NAN), 0, Float(1e38), Float(INFINITY), 0, 0}, everything, Text(0, 0), runs}, true},
        {"a path of many pieces", Records{{59}} + Records(100'000, {43, 0, 0, 9, 9}) + Records{{60}}, true},
        {"a path of many lines", Records{{59}} + Records(100'000, Points(6, {0, 0, 9, 9})) + Records{{60}}, true},
        {"a region of many boxes",
            {Record{75, 64, 5, 32, 1, 100'000, 0, 0, 0, 0, 0} + scribble + scribble + scribble + scribble},
            true},
        {"a scribble", {Points(3, scribble)}, false},
        {"a scribbled clip", {{59}, Points(3, scribble), {60}, {67, 1}, everything}, false},
        {"many scribbles", Records(20'000, Points(3, scribble.mid(0, 200))), false},
        {"many coats", Records(100'000, {43, 0, 0, 4000, 4000}), false},
        {"many inverting coats", Records{{20, 6}} + Records(100'000, {43, 0, 0, 4000, 4000}), false},
        {"many moves of a clip",
            Records{{59}, Points(3, scribble.mid(0, 20'000)), {60}, {67, 1}} + Records(100'000, {26, 1, 1}),
            false},
        {"many gradients",
            {Record{118, 0, 0, 0, 0, 3, 100'000, 2, 0, 0, 0, 0, 4000, 0, 0, 0, 0, 4000, 0, 0} + Record(300'000, 1)},
            false},
        {"a frame of many boxes",
            {Record{72, 0, 0, 0, 0, 64, stock + 4, 9, 9, 32, 1, 100'000, 0, 0, 0, 0, 0} + scribble + scribble +
                scribble + scribble},
            false},
        {"many dashes", Pen(7, 1, {2, 2}) + Records(100'000, Points(4, {0, 0, 4000, 4000})), false},
        {"many states", Records(100'000, {33}), false},
        {"many bitmaps", Records(100, runs), false},
    };
}

class Burden : public testing::TestWithParam<int> {};

TEST_P(Burden, IsLightenedOrGivenUp)
{
    const auto [name, records, whole] = Burdens().at(GetParam());
    EXPECT_EQ(Play(Emf({4000, 4000}, records), {4000, 4000}, true).whole, whole) << name;
}

INSTANTIATE_TEST_SUITE_P(Metafile, Burden, testing::Range(0, int(Burdens().size())));

// What matters here is that the sanitizers have nothing to report, and Qt no warning.
TEST(Metafile, SurvivesRecordsOfAnyContent)
{
    const QByteArrayList wmfTypes = QByteArray("1E 103 127 12D 12E 142 1F0 20B 20C 20E 213 2FA 2FB 2FC 324 325 "
                                               "410 415 416 418 41F 521 538 61C 817 81A 940 A32 B41 F43 "
                                               "104 108 12A 12B 12C 20A 220 228 429 6FF D33")
                                        .split(' ');
    const Record odd = {INT_MIN, INT_MAX, -1, 0x8000, stock + 4, Float(1), Float(1e-30), Float(1e30), Float(NAN)};
    std::mt19937 random(2);
    for (int round = 0; round < std::max(qEnvironmentVariableIntValue("DAMAGE_ROUNDS"), 300); ++round) {
        const bool isWmf = round % 2;
        Records records(200);
        for (Record& record : records) {
            record = {isWmf ? wmfTypes[random() % wmfTypes.size()].toInt(nullptr, 16) : qint64(random() % 121)};
            if (record[0] == 14) record[0] = 15; // not the end yet
            for (int count = random() % 30; count > 0; --count)
                record << (random() % 8 ? qint64(random() % (random() % 2 ? 9 : 90)) : odd[random() % odd.size()]);
        }
        Play((isWmf ? Wmf : Emf)({90, 90}, records), {90, 90}, true);
    }
}
