#include "image/codecs/jpeg2000/CodeStream.h"
#include <cmath>

enum Marker {
    StartAndSizes = 0xFF4FFF51,
    Style = 0xFF52,
    ComponentStyle = 0xFF53,
    Tile = 0xFF90,
    Data = 0xFF93,
    End = 0xFFD9
};

static const int smallestTileBytes = 14;
static const double mostBlocks = 500'000, sparePackets = 100'000;

bool CodeStream::FindInBoxes(CByteReader& in)
{
    if (in.U32() != 12 || in.Bytes(8) != "jP  \r\n\x87\n") return false;
    while (!in.Failed()) {
        const qint64 start = in.Position();
        qint64 length = in.U32();
        const QByteArray name = in.Bytes(4);
        if (length == 1) in.Skip(4), length = in.U32();
        if (name == "jp2c") return true;
        if (name == "jp2h") continue; // holds other boxes
        if (name == "pclr") in.Skip(2), channels = std::max<int>(channels, in.U8());
        if (length < 8) return false;
        in.Seek(start + length);
    }
    return false;
}

bool CodeStream::ReadSizes(CByteReader& in)
{
    if (in.U32() != StartAndSizes) return false;
    const qint64 start = in.Position();
    const int length = in.U16();
    in.Skip(2);
    const double right = in.U32(), bottom = in.U32(), left = in.U32(), top = in.U32();
    const double tileWidth = in.U32(), tileHeight = in.U32(), tilesLeft = in.U32(), tilesTop = in.U32();
    channels = std::max<int>(channels, in.U16());
    in.Skip(1);
    const double xStep = in.U8(), yStep = in.U8();
    if (!in.Seek(start + length) || tileWidth * tileHeight * xStep * yStep == 0) return false;
    if (right <= left || bottom <= top || right > INT_MAX || bottom > INT_MAX) return false;

    size =
        QSize(std::ceil(right / xStep) - std::ceil(left / xStep), std::ceil(bottom / yStep) - std::ceil(top / yStep));
    samples = (right - left) * (bottom - top) * channels;
    tiles = std::ceil((right - tilesLeft) / tileWidth) * std::ceil((bottom - tilesTop) / tileHeight);
    return !size.isEmpty() && tiles * smallestTileBytes <= in.Left();
}

std::optional<CodeStream> CodeStream::Read(CByteReader& in, bool isInBoxes)
{
    in.isBigEndian = true;
    CodeStream stream;
    if ((isInBoxes && !stream.FindInBoxes(in)) || !stream.ReadSizes(in)) return {};
    return stream;
}

// Each block takes memory, and each precinct has a packet of one byte at least in every layer.
bool CodeStream::IsPlausibleStyle(CByteReader& in, bool hasPrecincts, int layers) const
{
    const int levels = in.U8(), blockWidth = in.U8() + 2, blockHeight = in.U8() + 2; // sizes are powers of two
    in.Skip(2);
    const auto pieces = [&](int xPower, int yPower) {
        return channels * std::ceil(std::ldexp(size.width(), -xPower)) * std::ceil(std::ldexp(size.height(), -yPower));
    };
    double blocks = 0, precincts = 0;
    for (int halvings = levels; halvings >= 0; --halvings) {
        const int powers = hasPrecincts ? in.U8() : 0xFF, width = powers & 15, height = powers >> 4;
        precincts += std::max(pieces(halvings + width, halvings + height), tiles * channels);
        blocks += pieces(halvings + std::min(blockWidth, width), halvings + std::min(blockHeight, height));
    }
    return blocks + precincts <= mostBlocks && precincts * layers <= in.Size() + sparePackets;
}

bool CodeStream::IsPlausible(CByteReader& in) const
{
    qint64 tileEnd = 0;
    int layers = 1;
    while (in.Left() >= 4) {
        const qint64 start = in.Position();
        const int marker = in.U16();
        if (marker == End || (marker == Data && tileEnd <= start)) break; // the last tile need not tell its length
        if (marker == Data) {
            in.Seek(tileEnd);
            continue;
        }
        const int length = in.U16();
        if (marker == Tile) in.Skip(2), tileEnd = start + in.U32();
        if (marker == Style || marker == ComponentStyle) {
            if (marker == ComponentStyle) in.Skip(1);
            const bool hasPrecincts = in.U8() & 1;
            if (marker == Style) in.Skip(1), layers = std::max<int>(layers, in.U16()), in.Skip(1);
            if (!IsPlausibleStyle(in, hasPrecincts, layers)) return false;
        }
        in.Seek(start + 2 + length);
    }
    return !in.Failed();
}
