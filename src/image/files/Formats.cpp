#include "image/files/Formats.h"
#include "image/codecs/bitmap/RasterImageBMP.h"
#include "image/codecs/bitmap/RasterImageICO.h"
#include "image/codecs/gif/RasterImageGIF.h"
#include "image/codecs/jpeg/RasterImageJPG.h"
#include "image/codecs/jpeg2000/RasterImageJasper.h"
#include "image/codecs/RasterImagePCX.h"
#include "image/codecs/RasterImagePNG.h"
#include "image/codecs/RasterImageTGA.h"
#include "image/codecs/RasterImageWBMP.h"
#include "image/codecs/RasterImageWMF.h"
#include "image/codecs/tiff/RasterImageTIF.h"

template <class Codec, auto... arguments> static std::unique_ptr<CImageCodec> Make()
{
    return std::make_unique<Codec>(arguments...);
}

static const ImageFormat formats[] = {
    {ImageType::Bmp, Make<CRasterImageBMP>},
    {ImageType::Jpeg, Make<CRasterImageJPG>, true, "Output file write error --- out of disk space?"},
    {ImageType::Ico, Make<CRasterImageICO>},
    {ImageType::Gif, Make<CRasterImageGIF>, true, "Write Error in GIF file"},
    {ImageType::Png, Make<CRasterImagePNG>, true, "Error saving PNG file"},
    {ImageType::Tiff, Make<CRasterImageTIF>, true, "Error saving TIFF file"},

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
