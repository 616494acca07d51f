#include "image/codecs/gif/GifCoding.h"
#include <algorithm>
#include <cmath>
#include <unordered_map>
#include <vector>

namespace {

const int maxCodeWidth = 12, tableSize = 1 << maxCodeWidth;

// The codes below "clear" stand for themselves, those from "firstFree" on for strings. They widen as the table grows.
struct Codes {
    explicit Codes(int size) : size(size) {}
    const int size, clear = 1 << size, end = clear + 1, firstFree = clear + 2;
    int width = size + 1, nextFree = firstFree;

    void Reset() { width = size + 1, nextFree = firstFree; }
    void WidenWhenFull() { width += nextFree >= 1 << width && width < maxCodeWidth; }
};

class Decoder : Codes {
public:
    Decoder(int size, const QByteArray& bytes) : Codes(size), bytes(bytes)
    {
        for (int i = 0; i < clear; ++i) table[i] = {0, 1, uchar(i), uchar(i)};
    }

    // Writes the next string, which is shorter than the table, and answers its length; 0 at the end.
    int Next(uchar* to)
    {
        int code = ReadCode();
        for (; code == clear; code = ReadCode()) Reset(), previous = -1;
        if (code == end) return 0;
        const bool isKnown = code < nextFree;
        if (previous < 0) {
            if (!isKnown) code = 0;
        } else if (nextFree < tableSize) {
            const String& start = table[previous];
            table[nextFree] = {
                quint16(previous), quint16(start.length + 1), start.first, isKnown ? table[code].first : start.first};
            if (!isKnown) code = nextFree;
            ++nextFree;
            WidenWhenFull();
        }
        previous = code;
        const int length = table[code].length;
        for (int i = length - 1; i >= 0; --i, code = table[code].prefix) to[i] = table[code].last;
        return length;
    }

private:
    int ReadCode()
    {
        for (; bitCount < width; bitCount += 8) {
            if (next == bytes.size()) return end;
            bits |= uchar(bytes[next++]) << bitCount;
        }
        const int code = bits & ((1 << width) - 1);
        bits >>= width, bitCount -= width;
        return code;
    }

    struct String {
        quint16 prefix, length;
        uchar first, last;
    } table[tableSize] = {};
    const QByteArrayView bytes;
    qsizetype next = 0;
    int bits = 0, bitCount = 0, previous = -1;
};

// Follows the table of the reader, to know how wide the next code is.
class Encoder : public Codes {
public:
    explicit Encoder(int size) : Codes(size) { Clear(); }
    int sinceClear = 0; // codes

    void Put(int code)
    {
        Write(code);
        ++sinceClear;
        WidenWhenFull();
        ++nextFree;
    }
    void Clear()
    {
        Write(clear);
        Reset();
        sinceClear = 0;
    }
    QByteArray Finish()
    {
        Write(end);
        return bitCount > 0 ? bytes + char(bits) : bytes;
    }

private:
    void Write(int code)
    {
        bits |= code << bitCount;
        for (bitCount += width; bitCount >= 8; bitCount -= 8, bits >>= 8) bytes += char(bits);
    }

    QByteArray bytes;
    int bits = 0, bitCount = 0;
};

void PutStrings(std::span<const uchar> indexes, bool usesTable, Encoder& out)
{
    std::unordered_map<int, int> table; // the code of a string by that of its beginning, and its last index
    int string = indexes.front();
    for (const uchar index : indexes.subspan(1)) {
        if (usesTable) {
            const auto [entry, isNew] = table.try_emplace(string << 8 | index, out.nextFree);
            if (!isNew) {
                string = entry->second;
                continue;
            }
        }
        out.Put(string);
        string = index;
        if (out.nextFree <= tableSize) continue;
        out.Clear();
        table.clear();
    }
    out.Put(string);
}

// Right after a clear code, the codes for one pixel, for two, for three... teach the reader ever longer runs of it. So
// runs are compressed without a table on this side. Otherwise the table is cleared before codes get wide.
class RunEncoder {
public:
    explicit RunEncoder(Encoder& out) : out(out) {}

    void Put(int pixel, int count)
    {
        if (count > 1 && out.sinceClear == 0) Rise(pixel, count);
        else if (count > 1 && pixel == taughtPixel && longestTaught > 1) Reuse(pixel, count);
        else if (1 + CostOfRising(count) < count) Rise(pixel, count);
        else
            for (int i = 0; i < count; ++i) PutCode(pixel, usualCodes);
    }

private:
    int CodeOf(int pixel, int count) const { return count == 1 ? pixel : out.firstFree + count - 2; }

    int CostOfRising(int count) const
    {
        const int perCycle = mostCodes * (mostCodes + 1) / 2;
        return count / perCycle * mostCodes + int(std::ceil((std::sqrt(8.0 * (count % perCycle) + 1) - 1) / 2));
    }

    void ClearAfter(int codes)
    {
        if (out.sinceClear < codes) return;
        out.Clear();
        longestTaught = 0;
    }

    void PutCode(int code, int clearAfter)
    {
        out.Put(code);
        ClearAfter(clearAfter);
    }

    void Rise(int pixel, int count)
    {
        ClearAfter(1);
        taughtPixel = pixel;
        while (count > 0) {
            const int length = std::min(++longestTaught, count);
            PutCode(CodeOf(pixel, length), mostCodes);
            count -= length;
        }
        ClearAfter(usualCodes);
    }

    void Reuse(int pixel, int count)
    {
        const int longest = longestTaught, room = mostCodes - out.sinceClear;
        const int needed = (count + longest - 1) / longest;
        const int cost = needed <= room ? needed : room + 1 + CostOfRising(count - room * longest);
        if (1 + CostOfRising(count) < cost) return Rise(pixel, count);
        for (; count > 0 && longestTaught > 0; count -= longest)
            PutCode(CodeOf(pixel, std::min(count, longest)), mostCodes);
        if (count > 0) Rise(pixel, count);
        ClearAfter(usualCodes);
    }

    Encoder& out;
    const int usualCodes = out.size == 2 ? 9 : out.clear - 2, mostCodes = tableSize - 3 - out.clear; // between clears
    int taughtPixel = 0, longestTaught = 0;
};

// A cut file is no failure: its earlier frames are still wanted.
int NextBlockLength(CByteReader& in) { return in.Left() > 0 ? in.U8() : 0; }

void PutRuns(std::span<const uchar> indexes, Encoder& out)
{
    RunEncoder runs(out);
    for (auto run = indexes.begin(); run != indexes.end();) {
        const auto next = std::find_if(run, indexes.end(), [&](uchar index) { return index != *run; });
        runs.Put(*run, next - run);
        run = next;
    }
}

}

QByteArray ReadGifBlocks(CByteReader& in)
{
    QByteArray bytes;
    char block[255];
    while (const int length = NextBlockLength(in)) bytes.append(block, in.ReadSome(block, length));
    return bytes;
}

void SkipGifBlocks(CByteReader& in)
{
    while (const int length = NextBlockLength(in)) in.Skip(std::min<qint64>(length, in.Left()));
}

void WriteGifBlocks(QByteArrayView bytes, int blockSize, CByteWriter& out)
{
    for (qsizetype at = 0; at < bytes.size(); at += blockSize) {
        const int length = std::min<qsizetype>(blockSize, bytes.size() - at);
        out.U8(length);
        out.Write(bytes.sliced(at, length));
    }
    out.U8(0);
}

void ReadGifPixels(CByteReader& in, int width, const std::function<bool(std::span<const uchar>)>& takeRow)
{
    const int size = in.U8();
    const QByteArray bytes = ReadGifBlocks(in);
    if (size < 2 || size > 9 || width < 1) return;
    Decoder decoder(size, bytes);
    std::vector<uchar> pending(width + tableSize);
    int count = 0;
    while (const int length = decoder.Next(&pending[count])) {
        count += length;
        if (count < width) continue;
        const uchar* row = pending.data();
        for (; count >= width; count -= width, row += width)
            if (!takeRow({row, size_t(width)})) return;
        memmove(pending.data(), row, count);
    }
    if (count > 0) takeRow({pending.data(), size_t(count)});
}

void WriteGifPixels(std::span<const uchar> indexes, int bits, GifCompression compression, CByteWriter& out)
{
    Encoder encoder(std::max(bits, 2));
    if (compression == GifCompression::RunLength) PutRuns(indexes, encoder);
    else PutStrings(indexes, compression != GifCompression::Plain, encoder);
    out.U8(encoder.size);
    WriteGifBlocks(encoder.Finish(), compression == GifCompression::RunLength ? 255 : 254, out);
}
