// Picture files come from anywhere. What matters here is that the sanitizers have nothing to report.
#include "Fixture.h"
#include "image/files/Formats.h"
#include "image/Judge.h"
#include <random>

namespace {

struct Victim {
    ImageType type;
    const char* source; // a recipe, or a file that is kept with the tests: "image/logo.wmf"
};

const Victim victims[] = {
    {ImageType::Bmp, "BMP3"},
    {ImageType::Bmp, "-colors 16 BMP2"},
    {ImageType::Bmp, "alpha BMP"},
    {ImageType::Bmp, "-colors 200 -compress RLE BMP3"},
    {ImageType::Tga, "alpha -compress RLE TGA"},
    {ImageType::Tga, "-colors 50 -type Palette TGA"},
    {ImageType::Pcx, "alpha PCX"},
    {ImageType::Pcx, "-colors 200 PCX"},
    {ImageType::Wbmp, "-monochrome WBMP"},
    {ImageType::Wmf, "metafile/logo.wmf"},
    {ImageType::Wmf, "metafile/plain.wmf"},
    {ImageType::Wmf, "metafile/logo.emf"},
    {ImageType::Wmf, "metafile/unusual.wmf"}, // with a record of each kind that the others lack
    {ImageType::Wmf, "metafile/unusual.emf"},
    {ImageType::Jp2, "alpha JP2"},
    {ImageType::Jpc, "-colorspace Gray J2K"},
    {ImageType::Pgx, "-colorspace Gray -depth 16 PGX"},
    {ImageType::Pnm, "-compress None PBM"},
    {ImageType::Pnm, "PPM"},
    {ImageType::Ras, "alpha SUN"},
    {ImageType::Ras, "-colors 100 SUN"},
    {ImageType::Jpeg, "JPEG"},
    {ImageType::Jpeg, "-colorspace CMYK -interlace Plane JPEG"},
    {ImageType::Jpeg, "image/camera.jpg"},
    {ImageType::Ico, "alpha ICO"},
    {ImageType::Ico, "-colors 14 ICO"},
    {ImageType::Gif, "alpha -colors 255 -interlace GIF GIF"},
    {ImageType::Gif, "-colors 4 ( +clone -crop 9x9+5+5 -negate ) GIF"},
    {ImageType::Png, "alpha -interlace PNG PNG"},
    {ImageType::Png, "-colors 4 PNG"},
    {ImageType::Tiff, "alpha -compress LZW -orient RightTop TIFF"},
    {ImageType::Tiff, "-colors 16 -define tiff:tile-geometry=16x16 -compress RLE TIFF"},
    {ImageType::Tiff, "-colorspace Gray -threshold 50% -depth 1 -compress Group4 TIFF"},
    {ImageType::Tiff, "-colorspace YCbCr -compress JPEG TIFF"},
    {ImageType::Tiff, "-colorspace CMYK -interlace Plane -compress Zip TIFF"},
};

QByteArray BytesOf(const Victim& victim)
{
    QFile file(TestFile(victim.source));
    return file.open(QIODevice::ReadOnly) ? file.readAll() : Made(victim.source);
}

QByteArrayList Damaged(const QByteArray& file)
{
    QByteArrayList copies;
    for (int length = 0; length < file.size(); length += 1 + length / 64) copies << file.left(length);
    std::mt19937 random(file.size());
    const int rounds = std::max(qEnvironmentVariableIntValue("DAMAGE_ROUNDS"), 300);
    for (int round = 0; round < rounds; ++round) {
        QByteArray changed = file;
        const int reach = round % 2 ? file.size() : std::min<int>(file.size(), 128); // headers decide the most
        for (int count = 1 + random() % 4; count > 0; --count)
            changed[random() % reach] = char(random() % 3 ? random() : random() % 2 * 255);
        copies << changed;
    }
    return copies;
}

void Try(const QByteArray& file, ImageType type)
{
    CByteReader in(file);
    FindFormat(type)->MakeCodec()->ReadSize(in);
    const CRasterImage image = Decoded(file, type);
    EXPECT_TRUE(image.IsValid() || !image.GetLastError().isEmpty());
    if (image.GetSize() < 100'000) image.ToBitmap();
}

class Damage : public testing::TestWithParam<int> {};

}

TEST_P(Damage, ACutOrChangedFileIsReadOrRefusedInSilence)
{
    const Victim& victim = victims[GetParam()];
    SCOPED_TRACE(victim.source);
    const QByteArray file = BytesOf(victim);
    ASSERT_TRUE(Decoded(file, victim.type).IsValid());

    const QByteArrayList copies = Damaged(file);
    for (const QByteArray& copy : copies) Try(copy, victim.type);

    testing::internal::CaptureStderr(); // only now, or it would swallow the report of a sanitizer
    for (int i = 0; i < copies.size(); i += 5) Try(copies[i], victim.type);
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "");
}

INSTANTIATE_TEST_SUITE_P(Codecs, Damage, testing::Range(0, int(std::size(victims))));
