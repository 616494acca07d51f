#include "image/codecs/jpeg2000/PortableMap.h"
#include "image/codecs/jpeg2000/Samples.h"

static bool IsDigit(int c) { return c >= '0' && c <= '9'; }
static bool IsBlank(int c) { return c == ' ' || (c >= '\t' && c <= '\r'); }

static int AfterComment(CByteReader& in, int c)
{
    if (c == '#')
        while (c != '\n' && c != '\r' && !in.Failed()) c = in.U8();
    return c;
}

static int NextVisible(CByteReader& in)
{
    int c;
    do c = AfterComment(in, in.U8());
    while (IsBlank(c));
    return c;
}

// With the one blank that ends it; -1 when there is none.
static int ReadNumber(CByteReader& in)
{
    int c = NextVisible(in), value = 0;
    if (!IsDigit(c)) return -1;
    for (; IsDigit(c) && value < 100'000'000; c = in.Left() ? in.U8() : ' ') value = value * 10 + c - '0';
    return IsBlank(AfterComment(in, c)) ? value : -1;
}

struct CPortableMap::Header {
    enum Coding { Digits, Numbers, Bits, Bytes }; // in the first and the third, 1 is black
    Coding coding = Bytes;
    QSize size;
    int components = 1;
    qint64 maximum = 1;
    bool isSigned = false;

    bool ReadPnm(CByteReader& in);
    bool ReadPgx(CByteReader& in);
    int SampleBytes() const { return coding != Bytes || maximum <= 0xFF ? 1 : maximum <= 0xFFFF ? 2 : 4; }
    qint64 LeastRowBytes() const
    {
        return coding == Bits ? (size.width() + 7) / 8 : qint64(size.width()) * components * SampleBytes();
    }
    qint64 ReadSample(CByteReader& in) const; // negative when it is none
};

bool CPortableMap::Header::ReadPnm(CByteReader& in)
{
    static const Coding codings[] = {Digits, Numbers, Numbers, Bits, Bytes, Bytes};
    const int kind = in.U8() - '1';
    if (kind < 0 || kind > 5) return false;
    coding = codings[kind], components = kind % 3 == 2 ? 3 : 1;
    size = {ReadNumber(in), ReadNumber(in)};
    if (kind % 3 != 0) maximum = ReadNumber(in);
    in.isBigEndian = true;
    return maximum > 0 && maximum <= 0xFFFF;
}

bool CPortableMap::Header::ReadPgx(CByteReader& in)
{
    in.Skip(1);
    const int first = NextVisible(in), second = in.U8(), sign = NextVisible(in);
    in.isBigEndian = first == 'M' && second == 'L';
    if (!in.isBigEndian && (first != 'L' || second != 'M')) return false;
    isSigned = sign == '-';
    if (!isSigned && sign != '+') in.Skip(-1);
    const int precision = ReadNumber(in);
    if (precision < 1 || precision > 32) return false;
    maximum = (1LL << precision) - 1;
    size = {ReadNumber(in), ReadNumber(in)};
    return true;
}

qint64 CPortableMap::Header::ReadSample(CByteReader& in) const
{
    if (coding == Numbers) return ReadNumber(in);
    if (coding == Digits) {
        const int digit = NextVisible(in);
        return digit == '0' ? 1 : digit == '1' ? 0 : -1;
    }
    const qint64 stored = SampleBytes() == 1 ? in.U8() : SampleBytes() == 2 ? in.U16() : in.U32();
    return isSigned ? (stored + (maximum + 1) / 2) & maximum : stored;
}

bool CPortableMap::ReadHeader(CByteReader& in, Header& header)
{
    in.Skip(1);
    const bool isRead = (type == ImageType::Pgx ? header.ReadPgx(in) : header.ReadPnm(in)) && !header.size.isEmpty();
    return (isRead && in.Left() / header.LeastRowBytes() >= header.size.height()) || Fail(cannotLoad);
}

QSize CPortableMap::ReadSize(CByteReader& in)
{
    Header header;
    return ReadHeader(in, header) ? header.size : QSize();
}

bool CPortableMap::Decode(CByteReader& in, CRasterImage& image)
{
    Header header;
    if (!ReadHeader(in, header)) return false;
    const int width = header.size.width(), height = header.size.height(), components = header.components;
    if (components == 3 ? !image.Create(width, height, 24, type)
                        : !CreateGray(image, header.size, header.maximum, type))
        return false;

    for (int row = 0; row < height; ++row) {
        uchar* const line = image.GetLine(row);
        if (header.coding == Header::Bits) {
            std::generate_n(line, header.LeastRowBytes(), [&] { return ~in.U8(); });
            continue;
        }
        for (int x = 0; x < width; ++x)
            for (int component = 0; component < components; ++component) {
                const qint64 sample = header.ReadSample(in);
                if (sample < 0) return Fail(cannotLoad);
                if (components == 1) SetGray(image, x, row, sample, header.maximum);
                else line[3 * x + 2 - component] = Scaled(sample, header.maximum);
            }
    }
    return !in.Failed() || Fail(cannotLoad);
}

bool CPortableMap::Encode(const CRasterImage& image, CByteWriter& out)
{
    const QByteArray size = QByteArray::number(image.GetWidth()) + ' ' + QByteArray::number(image.GetHeight()) + '\n';
    if (type == ImageType::Pgx) out.Write("PG ML + 8 " + size);
    else out.Write((image.IsIndexed() ? "P5\n" : "P6\n") + size + "255\n");
    for (int row = 0; row < image.GetHeight(); ++row)
        for (int x = 0; x < image.GetWidth(); ++x)
            for (int component = 0; component < ComponentsOf(image); ++component)
                out.U8(SampleOf(image, x, row, component));
    return true;
}
