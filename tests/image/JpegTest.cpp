#include "Fixture.h"
#include "image/codecs/jpeg/RasterImageJPG.h"
#include "image/Judge.h"
#include <QBuffer>

using enum CRasterImageJPG::Option;

static QByteArray Camera()
{
    QFile file(TestFile("image/camera.jpg"));
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

static CExifReader ExifOf(const QByteArray& file)
{
    CByteReader in(file);
    CExifReader reader;
    reader.Decode(in);
    return reader;
}

TEST(Jpeg, ReadsWhatOthersWrite)
{
    for (const char* recipe : {"JPEG", "-sampling-factor 2x2 -interlace Plane JPEG", "-type Grayscale JPEG"})
        EXPECT_TRUE(WeRead(recipe, ImageType::Jpeg));
    EXPECT_TRUE(WeRead("-colorspace CMYK JPEG", ImageType::Jpeg, 1));
}

TEST(Jpeg, OthersReadWhatItWrites)
{
    const std::pair<quint32, const char*> cases[] = {{0, "Baseline DCT, Huffman coding\n3\n"},
        {EncodeProgressive | EncodeOptimized, "Progressive DCT, Huffman coding\n3\n"},
        {EncodeArithmetic, "Extended sequential DCT, arithmetic coding\n3\n"},
        {EncodeGray, "Baseline DCT, Huffman coding\n1\n"}};
    for (const auto& [option, told] : cases) {
        CRasterImage image = Sample();
        image.SetCodecOption(option, ImageType::Jpeg);
        EXPECT_EQ(Output("exiftool -s3 -EncodingProcess -ColorComponents FILE", Encoded(image, ImageType::Jpeg)), told);
        EXPECT_TRUE(TheyRead(option == EncodeGray ? GraySample() : image, ImageType::Jpeg, "JPEG", 16));
    }
}

TEST(Jpeg, IsReadAsTheCallerChooses)
{
    const std::tuple<quint32, int, int, int> cases[] = {
        {0, 2, 24, 19}, {DecodeGray, 0, 8, 37}, {DecodeQuantized | DecodeDithered, 0, 8, 37}};
    for (const auto& [option, scale, bits, width] : cases) {
        QBuffer file;
        file.setData(Made("JPEG"));
        CRasterImage image;
        image.SetCodecOption(option, ImageType::Jpeg);
        image.SetJpegScale(scale);
        ASSERT_TRUE(file.open(QIODevice::ReadOnly) && image.Decode(file));
        EXPECT_EQ(std::pair(image.GetBpp(), image.GetWidth()), std::pair(bits, width));
        const CRasterImage expected = option == DecodeGray ? GraySample() : Sample();
        EXPECT_TRUE(scale > 1 || LookAlike(image.ToBitmap(), expected.ToBitmap(), 40)) << option;
    }
}

TEST(Jpeg, ACutFileKeepsTheRowsThatItHas)
{
    const QByteArray file = Made("-resize 200x200! JPEG");
    const QRect top(0, 0, 200, 50);
    EXPECT_TRUE(LookAlike(Decoded(file.chopped(file.size() / 3)).ToBitmap().copy(top), Seen(file, "JPEG").copy(top)));
    EXPECT_EQ(Decoded({}, ImageType::Jpeg).GetLastError(), "Empty input file");
}

// Half a megabyte with 190 scans would keep the program busy for half a minute.
TEST(Jpeg, ScansAreCountedAgainstTheSizeOfThePicture)
{
    CRasterImage gray = GraySample();
    gray.SetCodecOption(EncodeProgressive, ImageType::Jpeg);
    QByteArray file = Encoded(gray, ImageType::Jpeg);
    const QByteArray end = file.right(2), lastScan = file.mid(file.lastIndexOf("\xFF\xDA")).chopped(2);
    file = file.chopped(2) + lastScan.repeated(190) + end;
    EXPECT_TRUE(Decoded(file).IsValid());
    file.replace(file.indexOf("\xFF\xC2") + 5, 4, QByteArray::fromHex("3e1c3e1c")); // 15,900 x 15,900
    EXPECT_EQ(Decoded(file, ImageType::Jpeg).GetLastError(), "Too many scans in jpg file");
}

TEST(Jpeg, TheResolutionOfExifComesFirstAndItsOrientationIsIgnored)
{
    const std::pair<QByteArray, QSize> cases[] = {{Made("-units PixelsPerCentimeter -density 118 JPEG"), {300, 300}},
        {Made("-units PixelsPerInch -density 72x100 JPEG"), {72, 100}},
        {Camera(), {300, 150}}};
    for (const auto& [file, dpi] : cases) EXPECT_EQ(QSize(Decoded(file).GetXDPI(), Decoded(file).GetYDPI()), dpi);
    const QByteArray turned = Output("exiftool -n -ExifByteOrder=II -Orientation=6 -o - FILE", Made("JPEG"));
    EXPECT_EQ(ExifOf(turned).GetInfo().orientation, 6);
    EXPECT_EQ(Decoded(turned).GetDimensions(), Sample().GetDimensions());
}

TEST(Exif, TellsWhatTheCameraWrote)
{
    const ExifInfo info = ExifOf(Camera()).GetInfo();
    EXPECT_EQ((QStringList{info.cameraMake, info.cameraModel, info.dateTime, info.comments}.join('|')),
        "Pagaie|Eau vive 2|2024:05:17 10:20:30|Porte 12");
    EXPECT_EQ(std::tuple(info.width, info.isColor, info.process, info.orientation, info.isoEquivalent, info.flashUsed),
        std::tuple(8, true, 0xC0, 6, 200, true));
    EXPECT_EQ(std::tuple(info.exposureTime, info.aperture, info.focalLength), std::tuple(0.004f, 4.f, 50.f));
    EXPECT_NEAR(info.ccdWidth, 0.7874, 1e-4);
    EXPECT_EQ(info.thumbnail.toHex(), "ffd8ffd9");
}

TEST(Exif, BadDataHasItsTextAndNeverFailsThePicture)
{
    const QByteArray plain = Encoded(Sample(), ImageType::Jpeg);
    const auto section = [](const char* marker, const QByteArray& data) {
        return marker + QByteArray(1, 0) + char(data.size() + 2) + data;
    };
    const auto exif = [&](const QByteArray& directory) {
        return section("\xFF\xE1", "Exif" + QByteArray::fromHex("0000 4d4d 002a 00000008" + directory));
    };
    const std::pair<QByteArray, const char*> cases[] = {
        {exif("0001 8769 0004 00000001 00000008 00000008"), ""}, // leads to itself, twice
        {exif("0001 010f 000d 00000001 00000000"), "Illegal format code in EXIF dir"},
        {exif("0001 010f 0002 00000010 fffffff8"), "Illegal pointer offset value in EXIF."},
        {exif("0001 011a 0005 20000000 00000008"), "Illegal pointer offset value in EXIF."},
        {exif("0001 8769 0004 00000001 00001000"), "Illegal subdirectory link"},
        {exif("0001 0112 0003 00000001 00090000"), "Undefined rotation value"},
        {exif("0009"), "Illegally sized directory"},
        {section("\xFF\xE5", "x").repeated(21), "Too many sections in jpg file"},
        {QByteArray(7, '\xFF'), "too many padding bytes"},
    };
    for (const auto& [inserted, text] : cases) {
        const QByteArray file = QByteArray(plain).insert(2, inserted);
        EXPECT_EQ(ExifOf(file).GetLastError(), text);
        EXPECT_TRUE(Decoded(file).IsValid()) << text;
    }
}

TEST(Exif, TheCodecThatReadItWritesItAgain)
{
    CRasterImageJPG codec;
    CRasterImage image;
    CByteReader in(Camera());
    CByteWriter out;
    ASSERT_TRUE(codec.Decode(in, image) && codec.Encode(Sample(), out));
    EXPECT_EQ(Output("exiftool -s3 -Make FILE", out.bytes), "Pagaie\n");
    EXPECT_TRUE(LookAlike(Seen(out.bytes, "JPEG"), Sample().ToBitmap(), 16));
}
