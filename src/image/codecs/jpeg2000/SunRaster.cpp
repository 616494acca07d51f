#include "image/codecs/jpeg2000/SunRaster.h"
#include "image/codecs/jpeg2000/Samples.h"

namespace {

const quint32 signature = 0x59A66A95;
enum Coding { Old, Plain, RunLength, RedFirst };
enum MapType { NoMap, PlanesMap };

qint64 LineBytes(qint64 width, int bits) { return (width * bits + 15) / 16 * 2; }

/// Run-length coded bytes; a run may go on from one row into the next.
class CRuns {
public:
    explicit CRuns(CByteReader& in) : in(in) {}

    uchar operator()()
    {
        const int escape = 0x80;
        if (repeats > 0) return --repeats, value;
        value = in.U8();
        if (value == escape && (repeats = in.U8()) > 0) value = in.U8();
        return value;
    }

private:
    CByteReader& in;
    int repeats = 0;
    uchar value = 0;
};

void SetPalette(const QByteArray& planes, CRasterImage& image)
{
    image.SetGrayPalette();
    if (image.GetBpp() == 1) image.SetPalette(std::array{qRgb(255, 255, 255), qRgb(0, 0, 0)});
    const int count = planes.size() / 3;
    for (int i = 0; i < count; ++i) image.SetPaletteColor(i, qRgb(planes[i], planes[count + i], planes[2 * count + i]));
}

// Most writers leave the first of four bytes at 0; some keep an alpha there.
void DropUnusedAlpha(CRasterImage& image)
{
    const uchar* const alpha = image.AlphaGetPointer(0, 0);
    if (alpha && std::all_of(alpha, alpha + image.GetWidth() * image.GetHeight(), std::logical_not()))
        image.AlphaDelete();
}

}

struct CSunRaster::Header {
    int width = 0, height = 0, bits = 0, coding = Plain;
    QByteArray palette; // all reds, all greens, all blues

    void Store(const uchar* stored, int y, CRasterImage& image) const;
};

void CSunRaster::Header::Store(const uchar* stored, int y, CRasterImage& image) const
{
    uchar* const row = image.GetBits(y);
    if (bits <= 8) return void(memcpy(row, stored, LineBytes(width, bits)));
    for (int x = 0; x < width; ++x, stored += 3) {
        if (bits == 32) image.AlphaSet(x, y, *stored++);
        ToBgr(coding == RedFirst ? qRgb(stored[0], stored[1], stored[2]) : FromBgr(stored), row + 3 * x);
    }
}

bool CSunRaster::ReadHeader(CByteReader& in, Header& header)
{
    in.isBigEndian = true;
    if (in.U32() != signature) return Fail(cannotLoad);
    header.width = in.I32(), header.height = in.I32(), header.bits = in.I32();
    in.Skip(4); // the length of the pixels, which old files leave at 0
    header.coding = in.I32();
    const quint32 mapType = in.U32(), mapBytes = in.U32();
    if (mapType == PlanesMap && mapBytes <= 3 * 256) header.palette = in.Bytes(mapBytes);
    else in.Skip(mapBytes);

    const bool isKnown = QList{1, 8, 24, 32}.contains(header.bits) && header.coding >= Old && header.coding <= RedFirst;
    const bool isMapWanted = header.palette.isEmpty() || header.bits <= 8;
    if (!isKnown || !isMapWanted || header.width < 1 || header.height < 1) return Fail(cannotLoad);
    const qint64 mostBytes = header.coding == RunLength ? in.Left() * 256 / 3 : in.Left();
    return mostBytes / LineBytes(header.width, header.bits) >= header.height || Fail(cannotLoad);
}

QSize CSunRaster::ReadSize(CByteReader& in)
{
    Header header;
    return ReadHeader(in, header) ? QSize(header.width, header.height) : QSize();
}

bool CSunRaster::Decode(CByteReader& in, CRasterImage& image)
{
    Header header;
    if (!ReadHeader(in, header) || !image.Create(header.width, header.height, header.bits, ImageType::Ras))
        return false;
    if (header.bits == 32 && !image.AlphaCreate()) return false;
    if (image.IsIndexed()) SetPalette(header.palette, image), image.SetNumFrames(1);

    CRuns runs(in);
    std::vector<uchar> stored(LineBytes(header.width, header.bits));
    for (int y = header.height - 1; y >= 0; --y) {
        if (header.coding == RunLength) std::ranges::generate(stored, std::ref(runs));
        else in.Read(stored.data(), stored.size());
        if (in.Failed()) return Fail(cannotLoad);
        header.Store(stored.data(), y, image);
    }
    DropUnusedAlpha(image);
    return true;
}

bool CSunRaster::Encode(const CRasterImage& image, CByteWriter& out)
{
    const int width = image.GetWidth(), height = image.GetHeight(), components = ComponentsOf(image);
    out.isBigEndian = true;
    out.U32(signature), out.U32(width), out.U32(height), out.U32(8 * components);
    out.U32(LineBytes(width, 8 * components) * height), out.U32(Plain), out.U32(NoMap), out.U32(0);
    for (int row = 0; row < height; ++row) {
        for (int x = 0; x < width; ++x)
            for (int component = components - 1; component >= 0; --component)
                out.U8(SampleOf(image, x, row, component));
        out.Zeros(width % 2);
    }
    return true;
}
