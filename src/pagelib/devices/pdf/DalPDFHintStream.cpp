#include "pagelib/devices/pdf/DalPDFHintStream.h"
#include "pagelib/devices/pdf/PdfOutput.h"
#include <bit>

namespace tyx {

namespace {

using Numbers = std::vector<int64_t>;

int BitsFor(int64_t value) { return std::bit_width(uint64_t(value)); }

/// Numbers that are written as what they exceed the least of them by.
struct Column {
    explicit Column(Numbers numbers)
        : values(std::move(numbers)),
          least(std::ranges::min(values)),
          bits(std::max(BitsFor(std::ranges::max(values) - least), 1))
    {
        for (int64_t& value : values) value -= least;
    }

    Numbers values;
    int64_t least;
    int bits;
};

class BitWriter {
public:
    /// The highest bit first; the last byte is filled with zeros.
    void Write(int bits, const Numbers& values)
    {
        int free = 0;
        for (int64_t value : values) {
            for (int bit = bits - 1; bit >= 0; --bit) {
                if (free == 0) bytes += '\0', free = 8;
                bytes.back() |= (value >> bit & 1) << --free;
            }
        }
    }
    void Write(const Column& column) { Write(column.bits, column.values); }

    std::string bytes;
};

void WritePageOffsets(BitWriter& out, const DalPDFHintStream& hints)
{
    Numbers objectCounts, pageLengths, sharedCounts, sharedIndexes;
    for (const DalPDFHintStream::Page& page : hints.pages) {
        objectCounts.push_back(page.own.count);
        pageLengths.push_back(page.own.length);
        sharedCounts.push_back(std::ssize(page.shared));
        sharedIndexes.insert(sharedIndexes.end(), page.shared.begin(), page.shared.end());
    }
    const Column counts(objectCounts), lengths(pageLengths);
    const int sharedBits = BitsFor(std::ssize(hints.sharedLengths));

    out.Write(32, {counts.least, hints.pages.front().own.offset});
    out.Write(16, {counts.bits});
    out.Write(32, {lengths.least});
    out.Write(16, {lengths.bits});
    out.Write(32, {0}); // the content of a page is told as the whole page, which is what readers expect
    out.Write(16, {0});
    out.Write(32, {lengths.least});
    out.Write(16, {lengths.bits, sharedBits, sharedBits, 1, 1});

    out.Write(counts);
    out.Write(lengths);
    out.Write(sharedBits, sharedCounts);
    out.Write(sharedBits, sharedIndexes);
    out.Write(1, Numbers(sharedIndexes.size())); // each is needed from the start of the page
    out.Write(lengths);
}

void WriteSharedObjects(BitWriter& out, const DalPDFHintStream& hints)
{
    const Column lengths(hints.sharedLengths);
    out.Write(
        32, {hints.shared.firstNumber, hints.shared.offset, hints.pages.front().own.count, std::ssize(lengths.values)});
    out.Write(16, {0}); // every group is one object
    out.Write(32, {lengths.least});
    out.Write(16, {lengths.bits});

    out.Write(lengths);
    out.Write(1, Numbers(lengths.values.size())); // none has a signature
}

}

void DalPDFHintStream::Write(PdfObjectText& out) const
{
    BitWriter tables;
    PdfText starts;
    WritePageOffsets(tables, *this);
    starts.Line("/S", tables.bytes.size());
    WriteSharedObjects(tables, *this);
    if (outlines.count > 0) {
        starts.Line("/O", tables.bytes.size());
        tables.Write(32, {outlines.firstNumber, outlines.offset, outlines.count, outlines.length});
    }
    const std::string packed = out.Pack(tables.bytes);
    out << "<<\n" << out.Length(packed) << starts.bytes << out.Filters();
    out.EndWithStream(packed);
}

}
