#include "image/codecs/Formats.h"
#include "image/codecs/RasterImageBMP.h"

template <class Codec, auto... arguments> static std::unique_ptr<CImageCodec> Make()
{
    return std::make_unique<Codec>(arguments...);
}

static const ImageFormat formats[] = {
    {ImageType::Bmp, Make<CRasterImageBMP>},
    // Jpeg, Ico, Gif, Png, Tiff

    // From here on, signatures are weak or missing.
    // Tga, Pcx, Wbmp, Wmf, Jp2; then as {ImageType::Jpc, Make<Codec, ImageType::Jpc>, false}: Jpc, Pgx, Pnm, Ras
};

std::span<const ImageFormat> ImageFormats() { return formats; }

const ImageFormat* FindFormat(ImageType type)
{
    const auto found = std::ranges::find(formats, type, &ImageFormat::type);
    return found == std::end(formats) ? nullptr : found;
}
