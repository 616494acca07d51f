#include "image/codecs/Formats.h"
#include "image/codecs/RasterImageBMP.h"
#include "image/codecs/RasterImageJasper.h"
#include "image/codecs/RasterImagePCX.h"
#include "image/codecs/RasterImageTGA.h"
#include "image/codecs/RasterImageWBMP.h"
#include "image/codecs/RasterImageWMF.h"

template <class Codec, auto... arguments> static std::unique_ptr<CImageCodec> Make()
{
    return std::make_unique<Codec>(arguments...);
}

static const ImageFormat formats[] = {
    {ImageType::Bmp, Make<CRasterImageBMP>},
    // Jpeg, Ico, Gif, Png, Tiff

    // From here on, signatures are weak or missing.
    {ImageType::Tga, Make<CRasterImageTGA>},
    {ImageType::Pcx, Make<CRasterImagePCX>},
    {ImageType::Wbmp, Make<CRasterImageWBMP>},
    {ImageType::Wmf, Make<CRasterImageWMF>},
    {ImageType::Jp2, Make<CRasterImageJasper, ImageType::Jp2>},
    {ImageType::Jpc, Make<CRasterImageJasper, ImageType::Jpc>, false},
    {ImageType::Pgx, Make<CRasterImageJasper, ImageType::Pgx>, false},
    {ImageType::Pnm, Make<CRasterImageJasper, ImageType::Pnm>, false},
    {ImageType::Ras, Make<CRasterImageJasper, ImageType::Ras>, false},
};

std::span<const ImageFormat> ImageFormats() { return formats; }

const ImageFormat* FindFormat(ImageType type)
{
    const auto found = std::ranges::find(formats, type, &ImageFormat::type);
    return found == std::end(formats) ? nullptr : found;
}
