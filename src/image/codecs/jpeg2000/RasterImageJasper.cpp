#include "image/codecs/jpeg2000/RasterImageJasper.h"
#include "image/codecs/jpeg2000/Jpeg2000.h"
#include "image/codecs/jpeg2000/PortableMap.h"
#include "image/codecs/jpeg2000/SunRaster.h"

static std::unique_ptr<CImageCodec> CodecOf(ImageType type)
{
    if (type == ImageType::Ras) return std::make_unique<CSunRaster>();
    if (type == ImageType::Pgx || type == ImageType::Pnm) return std::make_unique<CPortableMap>(type);
    return std::make_unique<CJpeg2000>(type);
}

static ImageType TypeOf(CByteReader& in)
{
    static const std::pair<const char*, ImageType> signatures[] = {
        {"\xFF\x4F", ImageType::Jpc}, {"\x59\xA6", ImageType::Ras}, {"PG", ImageType::Pgx}, {"P", ImageType::Pnm}};
    const QByteArray start = in.Peek(2);
    for (const auto& [signature, type] : signatures)
        if (start.startsWith(signature)) return type;
    return ImageType::Jp2; // each codec looks at the rest of its signature
}

QSize CRasterImageJasper::ReadSize(CByteReader& in) { return CodecOf(TypeOf(in))->ReadSize(in); }

bool CRasterImageJasper::Decode(CByteReader& in, CRasterImage& image)
{
    const auto codec = CodecOf(TypeOf(in));
    if (!codec->Decode(in, image)) return Fail(codec->GetLastError());
    const bool hasFrame = image.GetFrame() >= 0 && image.GetFrame() < image.GetNumFrames();
    return hasFrame || image.GetNumFrames() == 0 || Fail("wrong frame!");
}

bool CRasterImageJasper::Encode(const CRasterImage& image, CByteWriter& out)
{
    if (image.IsIndexed() && !image.IsGrayScale()) return Fail("Can save only RGB or GrayScale images");
    if (written == ImageType::Pgx && !image.IsIndexed()) return Fail("PGX can save only GrayScale images");
    const auto codec = CodecOf(written);
    return codec->Encode(image, out) || Fail(codec->GetLastError());
}
