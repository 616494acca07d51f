#include "image/codecs/jpeg/ExifReader.h"
#include "core/Text1252.h"
#include <bit>
#include <cmath>
#include <QSet>

namespace {

enum Format { Byte = 1, Ascii, Short, Long, Ratio, SByte, Undefined, SShort, SLong, SRatio, Float, Double };
const int formatSizes[] = {0, 1, 1, 2, 4, 8, 1, 1, 2, 4, 8, 4, 8};

template <class Field> using Tags = std::initializer_list<std::pair<int, Field ExifInfo::*>>;

const Tags<float> realTags = {{282, &ExifInfo::xResolution},
    {283, &ExifInfo::yResolution},
    {33434, &ExifInfo::exposureTime},
    {33437, &ExifInfo::aperture},
    {37379, &ExifInfo::brightness},
    {37380, &ExifInfo::exposureBias},
    {37382, &ExifInfo::distance},
    {37386, &ExifInfo::focalLength},
    {41486, &ExifInfo::focalPlaneXResolution},
    {41487, &ExifInfo::focalPlaneYResolution}};

const Tags<int> wholeTags = {{34850, &ExifInfo::exposureProgram},
    {37122, &ExifInfo::compressionLevel},
    {37383, &ExifInfo::meteringMode},
    {37384, &ExifInfo::whiteBalance}};

struct Entry {
    int tag;
    QByteArray bytes;
    double number; // the first
    int Whole() const { return std::abs(number) <= INT_MAX ? int(number) : 0; }
};

double ReadNumber(CByteReader& in, int format)
{
    switch (format) {
    case Byte: return in.U8();
    case SByte: return qint8(in.U8());
    case Short: return in.U16();
    case SShort: return in.I16();
    case Long: return in.U32();
    case SLong: return in.I32();
    case Float: return std::bit_cast<float>(in.U32());
    case Ratio:
    case SRatio: {
        const double numerator = in.I32(), denominator = in.I32();
        return denominator == 0 ? 0 : numerator / denominator;
    }
    case Double: {
        const quint64 first = in.U32(), second = in.U32();
        return std::bit_cast<double>(in.isBigEndian ? first << 32 | second : second << 32 | first);
    }
    default: return 0;
    }
}

QString TextOf(const QByteArray& bytes, int most) { return From1252(QByteArray(bytes.left(most).constData())); }

// Its first eight bytes name an encoding.
QString UserComment(QByteArray bytes)
{
    while (bytes.endsWith(' ')) bytes.chop(1);
    if (!bytes.startsWith("ASCII")) return TextOf(bytes, 199);
    for (int i = 5; i < 10 && i < bytes.size(); ++i)
        if (bytes[i] != 0 && bytes[i] != ' ') return TextOf(bytes.mid(i), 199);
    return {};
}

QString PrintableComment(const QByteArray& bytes)
{
    QByteArray text = bytes.left(998).replace("\r\n", "\n");
    for (char& c : text)
        if ((uchar(c) < ' ' || uchar(c) > '~') && c != '\n' && c != '\t') c = '?';
    return text;
}

void SetUnit(float& inches, int code)
{
    const float units[] = {1, 1, 0.3937007874, 0.03937007874, 0.00003937007874};
    if (code >= 1 && code <= 5) inches = units[code - 1];
}

// The directories of an EXIF section, which is laid out as a TIFF file.
class Directories {
public:
    Directories(const QByteArray& section, ExifInfo& info, QString& error)
        : header(section.left(6)), data(section.mid(6)), info(info), error(error)
    {}

    bool Read()
    {
        info.flashUsed = false;
        info.comments.clear();
        if (header != QByteArrayView("Exif\0\0", 6)) return Fail("Incorrect Exif header");
        if (!data.startsWith("II") && !data.startsWith("MM")) return Fail("Invalid Exif alignment marker.");
        CByteReader in = At(2);
        if (in.U16() != 42) return Fail("Invalid Exif start (1)");
        if (!ReadDirectory(std::max(in.U32(), 8u), true)) return false;
        if (info.focalPlaneXResolution != 0)
            info.ccdWidth = largestLength * info.focalPlaneUnit / info.focalPlaneXResolution;
        if (thumbnailAt > 0 && thumbnailSize > 0) info.thumbnail = At(thumbnailAt).Bytes(thumbnailSize);
        return true;
    }

private:
    bool Fail(const char* text)
    {
        error = text;
        return false;
    }

    CByteReader At(qint64 offset) const
    {
        CByteReader in(data);
        in.isBigEndian = data.startsWith("MM");
        in.Seek(offset);
        return in;
    }

    // The directory that follows the picture's own is about the thumbnail: its resolution is not the picture's.
    bool ReadDirectory(qint64 offset, bool isOfPicture)
    {
        const int mostDirectories = 32;
        if (seen.contains(offset) || seen.size() == mostDirectories) return true;
        seen << offset;
        CByteReader in = At(offset);
        const int count = in.U16();
        if (in.Failed() || in.Left() < 12 * count) return Fail("Illegally sized directory");
        for (int i = 0; i < count; ++i) {
            Entry entry;
            if (!ReadEntry(in, entry)) return false;
            if (entry.tag == 513) thumbnailAt = entry.Whole();
            if (entry.tag == 514) thumbnailSize = entry.Whole();
            if ((entry.tag == 34665 || entry.tag == 40965) && !Follow(entry.Whole(), isOfPicture)) return false;
            if (isOfPicture) Take(entry);
        }
        const quint32 next = in.U32();
        return next == 0 || Follow(next, false);
    }

    bool Follow(qint64 offset, bool isOfPicture)
    {
        if (offset < 0 || offset > data.size()) return Fail("Illegal subdirectory link");
        ReadDirectory(offset, isOfPicture); // what was read before a fault in it still holds
        return true;
    }

    bool ReadEntry(CByteReader& in, Entry& entry)
    {
        const int tag = in.U16(), format = in.U16();
        if (format < Byte || format > Double) return Fail("Illegal format code in EXIF dir");
        const qint64 size = qint64(in.U32()) * formatSizes[format], here = in.Position(), elsewhere = in.U32();
        CByteReader value = At(size <= 4 ? here : elsewhere);
        if (value.Failed() || value.Left() < size) return Fail("Illegal pointer offset value in EXIF.");
        entry = {tag, value.Peek(std::min<qint64>(size, 1000)), ReadNumber(value, format)};
        return true;
    }

    void Take(const Entry& entry)
    {
        for (const auto& [tag, field] : realTags)
            if (tag == entry.tag) info.*field = entry.number;
        for (const auto& [tag, field] : wholeTags)
            if (tag == entry.tag) info.*field = entry.Whole();
        const int whole = entry.Whole();
        switch (entry.tag) {
        case 271: info.cameraMake = TextOf(entry.bytes, 31); break;
        case 272: info.cameraModel = TextOf(entry.bytes, 39); break;
        case 274: info.orientation = (whole >= 1 && whole <= 8) || Fail("Undefined rotation value") ? whole : 0; break;
        case 296: SetUnit(info.resolutionUnit, whole); break;
        case 34855: info.isoEquivalent = whole >= 0 && whole < 50 ? whole * 200 : whole; break;
        case 36864: info.version = TextOf(entry.bytes, 4); break;
        case 36867: info.dateTime = TextOf(entry.bytes, 19); break;
        case 37377: info.exposureTime = info.exposureTime != 0 ? info.exposureTime : std::exp2(-entry.number); break;
        case 37378: info.aperture = info.aperture != 0 ? info.aperture : std::exp2(entry.number / 2); break;
        case 37385: info.flashUsed = whole & 7; break;
        case 37510: info.comments = UserComment(entry.bytes); break;
        case 40962:
        case 40963: largestLength = std::max(largestLength, whole); break;
        case 41488: SetUnit(info.focalPlaneUnit, whole); break;
        }
    }

    const QByteArray header, data;
    ExifInfo& info;
    QString& error;
    QSet<qint64> seen;
    int largestLength = 0, thumbnailAt = 0, thumbnailSize = 0;
};

bool IsFrame(int marker)
{
    return marker >= 0xC0 && marker <= 0xCF && marker != 0xC4 && marker != 0xC8 && marker != 0xCC;
}

void WriteSection(const CExifReader::Section& section, CByteWriter& out)
{
    if (section.marker != CExifReader::ImageData) {
        const int length = section.data.size() + 2;
        out.U8(0xFF), out.U8(section.marker), out.U8(length >> 8), out.U8(length);
    }
    out.Write(section.data);
}

}

bool CExifReader::Fail(const QString& text)
{
    lastError = text;
    return false;
}

bool CExifReader::Decode(CByteReader& in, int mode)
{
    const size_t mostSections = 20;
    if (in.Bytes(2) != "\xFF\xD8") return false;
    for (Section section{}; section.marker != StartOfScan;) {
        if (sections.size() >= mostSections) return Fail("Too many sections in jpg file");
        if (!ReadSection(in, section)) return false;
        if (Process(section, mode)) sections.push_back(section);
    }
    if (mode & ReadImage) sections.push_back({ImageData, in.Bytes(in.Left())});
    return !in.Failed() || Fail("could not read the rest of the image");
}

bool CExifReader::ReadSection(CByteReader& in, Section& section)
{
    const int endOfImage = 0xD9;
    for (int padding = 0; (section.marker = in.U8()) == 0xFF;)
        if (++padding == 7) return Fail("too many padding bytes");
    if (section.marker == endOfImage) return Fail("No image in jpeg!");
    const int high = in.U8(), length = high << 8 | in.U8();
    if (!in.Failed() && length < 2) return Fail("invalid marker");
    section.data = in.Bytes(length - 2);
    return !in.Failed() || Fail("Premature end of file?");
}

// Answers whether the section is kept.
bool CExifReader::Process(const Section& section, int mode)
{
    if (section.marker == Exif) {
        if (!(mode & ReadExif) || !section.data.startsWith("Exif")) return false;
        info.isExif = Directories(section.data, info, lastError).Read();
    } else if (section.marker == Comment) {
        if (!(mode & ReadExif) || FindSection(Comment)) return false;
        info.comments = PrintableComment(section.data);
    } else if (IsFrame(section.marker)) {
        CByteReader in(section.data.mid(1));
        in.isBigEndian = true;
        info.height = in.U16(), info.width = in.U16(), info.isColor = in.U8() == 3;
        info.process = section.marker;
    }
    return section.marker != Jfif;
}

const CExifReader::Section* CExifReader::FindSection(int marker) const
{
    const auto found = std::ranges::find(sections, marker, &Section::marker);
    return found == sections.end() ? nullptr : &*found;
}

void CExifReader::DiscardAllButExif()
{
    std::vector<Section> kept;
    for (const int marker : {Exif, Comment})
        if (const Section* section = FindSection(marker)) kept.push_back(*section);
    sections = kept;
}

bool CExifReader::Encode(CByteWriter& out)
{
    if (!FindSection(ImageData)) return Fail("Can't write exif : didn't read all");
    out.Write("\xFF\xD8");
    if (sections.front().marker != Exif) // version 1.01, 300 x 300 dots per inch, no thumbnail
        WriteSection({Jfif, "JFIF" + QByteArray::fromHex("00 0101 01 012C 012C 0000")}, out);
    for (const Section& section : sections) WriteSection(section, out);
    return true;
}
