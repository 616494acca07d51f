#include "image/codecs/gif/RasterImageGIF.h"
#include "image/codecs/gif/GifCoding.h"

namespace {

enum : uchar { Extension = '!', Descriptor = ',', Trailer = ';' };
enum : uchar { ControlLabel = 0xF9, CommentLabel = 0xFE, ApplicationLabel = 0xFF };
enum : uchar { HasTable = 0x80, IsInterlaced = 0x40 };
enum Disposal { ToBackground = 2, ToPrevious = 3 };

struct ColorTable {
    qint64 position = 0;
    int count = 0;
};

struct Control {
    int disposal = 0, delay = 0, transIndex = -1;
};

struct Frame {
    QRect place; // from the top
    Control control;
    bool isInterlaced;
    ColorTable table;
    qint64 pixelsAt;
};

// ---- Reading

ColorTable SkipTable(CByteReader& in, int flags)
{
    const ColorTable table{in.Position(), flags & HasTable ? 2 << (flags & 7) : 0};
    in.Skip(std::min<qint64>(3 * table.count, in.Left()));
    return table;
}

std::array<QRgb, 256> ReadTable(CByteReader& in, const ColorTable& table)
{
    std::array<QRgb, 256> colors;
    colors.fill(qRgb(0, 0, 0));
    in.Seek(table.position);
    uchar rgb[3];
    for (int i = 0; i < table.count && in.Read(rgb, 3); ++i) colors[i] = qRgb(rgb[0], rgb[1], rgb[2]);
    return colors;
}

Control ControlOf(const QByteArray& bytes)
{
    CByteReader in(bytes);
    const int flags = in.U8(), delay = in.U16(), index = in.U8();
    return {flags >> 2 & 7, delay, flags & 1 ? index : -1};
}

Frame SkipFrame(CByteReader& in, const Control& control, const ColorTable& global)
{
    const QRect place{in.U16(), in.U16(), in.U16(), in.U16()};
    const int flags = in.U8();
    const ColorTable local = SkipTable(in, flags);
    const Frame frame{place, control, bool(flags & IsInterlaced), local.count ? local : global, in.Position()};
    in.Skip(in.Left() > 0); // the code size
    SkipGifBlocks(in);
    return frame;
}

// Rows 0, 8, 16... come first, then 4, 12..., then 2, 6..., then the odd ones.
int InterlacedRow(int index, int height)
{
    for (const auto& [first, step] : {std::pair(0, 8), {4, 8}, {2, 4}}) {
        const int count = (height - first + step - 1) / step;
        if (index < count) return first + index * step;
        index -= count;
    }
    return 1 + 2 * index;
}

// Calls paint(y, indexes) for each row of the frame. False when it has none.
template <class Paint> bool ReadRows(CByteReader& in, const Frame& frame, const CRasterImage& screen, Paint paint)
{
    const int height = frame.place.height();
    int count = 0;
    in.Seek(frame.pixelsAt);
    ReadGifPixels(in, frame.place.width(), [&](std::span<const uchar> indexes) {
        const int row = frame.isInterlaced ? InterlacedRow(count, height) : count;
        paint(screen.GetHeight() - 1 - frame.place.top() - row, indexes);
        return ++count < height;
    });
    return count > 0;
}

// A first frame keeps its palette.
bool ReadIndexed(CByteReader& in, const Frame& frame, QSize size, CRasterImage& screen)
{
    const int transIndex = frame.control.transIndex, left = frame.place.left();
    const int colors = std::max(frame.table.count, transIndex + 1);
    if (!screen.Create(size.width(), size.height(), colors <= 2 ? 1 : colors <= 16 ? 4 : 8, ImageType::Gif))
        return false;
    screen.SetPalette(ReadTable(in, frame.table));
    screen.SetTransIndex(transIndex);
    if (transIndex > 0) screen.Clear(transIndex);
    return ReadRows(in, frame, screen, [&](int y, std::span<const uchar> indexes) {
        if (screen.GetBpp() == 8) std::ranges::copy(indexes, screen.GetBits(y) + left);
        else
            for (size_t x = 0; x < indexes.size(); ++x) screen.SetPixelIndex(left + x, y, indexes[x]);
    });
}

bool PaintOver(CByteReader& in, const Frame& frame, CRasterImage& screen)
{
    const auto colors = ReadTable(in, frame.table);
    return ReadRows(in, frame, screen, [&](int y, std::span<const uchar> indexes) {
        uchar *row = screen.GetBits(y) + 3 * frame.place.left(), *alpha = screen.AlphaGetPointer(frame.place.left(), y);
        for (size_t x = 0; x < indexes.size(); ++x) {
            if (indexes[x] == frame.control.transIndex) continue;
            ToBgr(colors[indexes[x]], row + 3 * x);
            alpha[x] = 255;
        }
    });
}

void Erase(const QRect& place, CRasterImage& screen)
{
    for (int line = place.top(); line <= place.bottom(); ++line)
        std::fill_n(screen.AlphaGetPointer(place.left(), screen.GetHeight() - 1 - line), place.width(), 0);
}

// Each frame has its own palette and transparency, so together they need true colours.
bool Compose(CByteReader& in, std::span<const Frame> frames, bool disposes, QSize size, CRasterImage& screen)
{
    qint64 pixels = 0; // a few bytes can fill the screen, and a file can do so again and again
    for (const Frame& frame : frames) pixels += qint64(frame.place.width()) * frame.place.height();
    if (pixels > CRasterImage::maxBytes) return false;
    if (!screen.Create(size.width(), size.height(), 24, ImageType::Gif) || !screen.AlphaCreate()) return false;
    Erase({QPoint(), size}, screen);
    bool hasAny = false;
    for (const Frame& frame : frames) {
        const int disposal = disposes && &frame != &frames.back() ? frame.control.disposal : 0;
        if (disposal == ToBackground) Erase(frame.place, screen);
        else if (disposal != ToPrevious) hasAny |= PaintOver(in, frame, screen);
    }
    if (!memchr(screen.AlphaGetPointer(0, 0), 0, size_t(size.width()) * size.height())) screen.AlphaDelete();
    return hasAny;
}

// ---- Writing

void WriteTable(const CRasterImage& image, CByteWriter& out)
{
    for (const QRgb color : image.GetPalette()) out.U8(qRed(color)), out.U8(qGreen(color)), out.U8(qBlue(color));
}

void WriteControl(const CRasterImage& image, CByteWriter& out)
{
    out.U8(Extension), out.U8(ControlLabel), out.U8(4);
    out.U8(image.IsTransparent()), out.U16(image.GetFrameDelay()), out.U8(image.GetTransIndex());
    out.U8(0);
}

void WriteComment(const QByteArray& comment, CByteWriter& out)
{
    if (comment.isEmpty()) return;
    out.U8(Extension), out.U8(CommentLabel);
    WriteGifBlocks(comment.left(255), 255, out);
}

void WriteFrame(const CRasterImage& image, QPoint at, bool withTable, GifCompression compression, CByteWriter& out)
{
    out.U8(Descriptor);
    out.U16(at.x()), out.U16(at.y()), out.U16(image.GetWidth()), out.U16(image.GetHeight());
    out.U8(withTable ? HasTable | (image.GetBpp() - 1) : 0);
    if (withTable) WriteTable(image, out);
    std::vector<uchar> indexes;
    for (int y = image.GetHeight() - 1; y >= 0; --y)
        for (int x = 0; x < image.GetWidth(); ++x) indexes.push_back(image.GetPixelIndex(x, y));
    WriteGifPixels(indexes, image.GetBpp(), compression, out);
}

const QSize tileSize(17, 15); // 255 pixels: each can have its own colour, and index 0 is left for transparency

CRasterImage TileOf(const CRasterImage& image, const QRect& place)
{
    CRasterImage tile(place.width(), place.height(), 8);
    if (image.IsTransparent()) tile.SetTransIndex(0), tile.SetPaletteColor(0, image.GetTransColor());
    for (int line = 0; line < place.height(); ++line)
        for (int x = 0; x < place.width(); ++x) {
            const QRgb color = FromBgr(image.GetLine(place.top() + line) + 3 * (place.left() + x));
            const int entry = line * tileSize.width() + x + 1;
            tile.SetPaletteColor(entry, color);
            tile.GetLine(line)[x] = std::ranges::find(tile.GetPalette(), color) - tile.GetPalette().begin();
        }
    return tile;
}

void WriteMosaic(const CRasterImage& image, GifCompression compression, CByteWriter& out)
{
    for (int top = 0; top < image.GetHeight(); top += tileSize.height())
        for (int left = 0; left < image.GetWidth(); left += tileSize.width()) {
            const QPoint at(left, top);
            const CRasterImage tile = TileOf(image, QRect(at, tileSize) & QRect(QPoint(), image.GetDimensions()));
            WriteControl(tile, out);
            WriteFrame(tile, at, true, compression, out);
        }
}

}

struct CRasterImageGIF::Contents {
    QRect screen;
    ColorTable table;
    std::vector<Frame> frames; // those that fit the screen; of pages, all
    bool allFit = true;

    bool IsMosaic() const
    {
        return table.count == 0 && frames.size() > 1 && frames[0].place.size() != screen.size() &&
               frames[0].control.delay == 0 && allFit;
    }
};

QSize CRasterImageGIF::ReadSize(CByteReader& in)
{
    if (in.Left() < 13 || !in.Bytes(6).startsWith("GIF8")) return {};
    return {in.U16(), in.U16()};
}

CRasterImageGIF::Contents CRasterImageGIF::ReadContents(CByteReader& in)
{
    Contents contents{QRect(QPoint(), ReadSize(in)), {}, {}};
    if (contents.screen.isEmpty()) return {};
    const int flags = in.U8();
    in.Skip(2); // background and aspect
    contents.table = SkipTable(in, flags);

    Control control;
    bool isInStep = true; // after rubbish, a block can only begin behind a 0
    while (in.Left() >= 10) {
        const uchar mark = in.U8();
        if (isInStep && mark == Trailer) break;
        if (isInStep && mark == Extension) {
            const uchar label = in.U8();
            const QByteArray bytes = ReadGifBlocks(in);
            if (label == ControlLabel) control = ControlOf(bytes);
            if (label == CommentLabel) comment = bytes.left(255);
            if (label == ApplicationLabel && bytes.size() >= 14) loops = CByteReader(bytes.mid(12, 2)).U16();
        } else if (isInStep && mark == Descriptor) {
            const Frame frame = SkipFrame(in, std::exchange(control, {}), contents.table);
            const bool fits = contents.screen.contains(frame.place);
            if (frame.place.isEmpty() || (!fits && kind == Film)) continue;
            contents.frames.push_back(frame);
            contents.allFit &= fits;
        } else {
            isInStep = mark == 0;
        }
    }
    return contents;
}

bool CRasterImageGIF::StandsAlone(const Contents& contents, int frame) const
{
    return kind == Pages && (frame > 0 || !contents.screen.contains(contents.frames[0].place));
}

FrameInfo CRasterImageGIF::ReadFrame(CByteReader& in, int frame)
{
    const Contents contents = ReadContents(in);
    const int count = contents.IsMosaic() ? 1 : contents.frames.size();
    if (frame < 0 || frame >= count) return {count, {}};
    return {count, StandsAlone(contents, frame) ? contents.frames[frame].place.size() : contents.screen.size()};
}

bool CRasterImageGIF::Decode(CByteReader& in, CRasterImage& image)
{
    const Contents contents = ReadContents(in);
    if (contents.screen.isEmpty()) return Fail("Not a GIF");
    const std::span frames = contents.frames;
    const int wanted = image.GetFrame();
    image.SetNumFrames(frames.size());
    if (wanted < 0 || wanted >= image.GetNumFrames()) return Fail("Error: frame not present in GIF file");
    image.SetFrameDelay(frames[wanted].control.delay);

    if (StandsAlone(contents, wanted)) {
        Frame page = frames[wanted];
        page.place.moveTopLeft({});
        return ReadIndexed(in, page, page.place.size(), image) || Fail("corrupted GIF");
    }
    const QSize size = contents.screen.size();
    const bool isIndexed = wanted == 0 && (frames[0].place == contents.screen || frames[0].control.transIndex >= 0);
    const bool succeeded = contents.IsMosaic() ? Compose(in, frames, false, size, image)
                           : isIndexed         ? ReadIndexed(in, frames[0], size, image)
                                               : Compose(in, frames.first(wanted + 1), true, size, image);
    return succeeded || Fail("corrupted GIF");
}

bool CRasterImageGIF::Encode(const CRasterImage& image, CByteWriter& out)
{
    // The screen includes the offset: readers skip a frame that does not fit.
    const QPoint at = image.IsIndexed() ? image.GetOffset() : QPoint();
    const qint64 width = qint64(at.x()) + image.GetWidth(), height = qint64(at.y()) + image.GetHeight();
    if (at.x() < 0 || at.y() < 0 || width > 0xFFFF || height > 0xFFFF) return Fail("Can't save this image as GIF");
    const int depth = image.GetBpp() - 1;
    out.Write("GIF89a");
    out.U16(width), out.U16(height);
    out.U8(image.IsIndexed() ? HasTable | depth << 5 | depth : 0x11);
    out.Zeros(2); // background and aspect
    WriteTable(image, out);

    const auto compression = GifCompression(image.GetCodecOption(ImageType::Gif));
    if (image.IsIndexed()) WriteControl(image, out);
    WriteComment(comment, out);
    if (image.IsIndexed()) WriteFrame(image, at, false, compression, out);
    else WriteMosaic(image, compression, out);
    out.U8(Trailer);
    return true;
}
