#include "pagelib/devices/pictures/PictureType.h"
#include "image/RasterImage.h"
#include "pagelib/base/Ascii.h"
#include "pagelib/devices/pictures/FreeImageMemory.h"
#include <ranges>

namespace tyx {

namespace {

using enum PictureType;

struct Format {
    PictureType type;
    FREE_IMAGE_FORMAT ofFreeImage;
    ImageType ofImage = ImageType::Unknown;
};

// In the order in which FreeImage tries them.
constexpr Format formats[] = {
    {Bmp, FIF_BMP, ImageType::Bmp},
    {Icon, FIF_ICO},
    {Jpeg, FIF_JPEG, ImageType::Jpeg},
    {Jng, FIF_JNG},
    {Koala, FIF_KOALA},
    {Iff, FIF_LBM},
    {Mng, FIF_MNG},
    {Pbm, FIF_PBM, ImageType::Pnm},
    {RawPbm, FIF_PBMRAW, ImageType::Pnm},
    {PhotoCd, FIF_PCD},
    {Pcx, FIF_PCX, ImageType::Pcx},
    {Pgm, FIF_PGM, ImageType::Pnm},
    {RawPgm, FIF_PGMRAW, ImageType::Pnm},
    {Png, FIF_PNG, ImageType::Png},
    {Ppm, FIF_PPM, ImageType::Pnm},
    {RawPpm, FIF_PPMRAW, ImageType::Pnm},
    {SunRaster, FIF_RAS, ImageType::Ras},
    {Targa, FIF_TARGA, ImageType::Tga},
    {Tiff, FIF_TIFF, ImageType::Tiff},
    {Wbmp, FIF_WBMP, ImageType::Wbmp},
    {Psd, FIF_PSD},
    {Cut, FIF_CUT},
    {Xbm, FIF_XBM},
    {Xpm, FIF_XPM},
    {Dds, FIF_DDS},
    {Gif, FIF_GIF, ImageType::Gif},
    {Hdr, FIF_HDR},
    {FaxG3, FIF_FAXG3},
    {Sgi, FIF_SGI},
};

/// As FreeImage_GetFIFFromFilename, which two threads may not call at once.
bool HasExtension(const Format& format, std::string_view extension)
{
    const char* const known = FreeImage_GetFIFExtensionList(format.ofFreeImage); // "jpg,jif,jpeg,jpe"
    return known && std::ranges::any_of(std::views::split(std::string_view(known), ','),
                        [&](auto one) { return EqualIgnoringCase({one.begin(), one.end()}, extension); });
}

}

PictureType PictureTypeFromName(const std::string& fileName)
{
    const std::string extension = fileName.substr(fileName.rfind('.') + 1);
    if (EqualIgnoringCase(extension, "wmf")) return Wmf;
    if (EqualIgnoringCase(extension, "emf")) return Emf;
    if (EqualIgnoringCase(extension, "g3")) return FaxG3; // which not every FreeImage knows
    for (const Format& format : formats)
        if (HasExtension(format, extension)) return format.type;
    return None;
}

PictureType PictureTypeFromContent(std::string_view bytes)
{
    using namespace std::string_view_literals;
    if (bytes.empty()) return None;
    if (bytes.starts_with("\xD7\xCD\xC6\x9A")) return Wmf;
    if (bytes.starts_with("\1\0\0\0"sv)) return Emf;
    for (const Format& format : formats)
        if (FreeImage_ValidateFromMemory(format.ofFreeImage, OpenMemory(bytes).get())) return format.type;
    return None;
}

int FreeImageFormatOf(PictureType type)
{
    const auto found = std::ranges::find(formats, type, &Format::type);
    return found == std::end(formats) ? FIF_UNKNOWN : found->ofFreeImage;
}

ImageType ImageTypeOf(PictureType type)
{
    const auto found = std::ranges::find(formats, type, &Format::type);
    return found == std::end(formats) ? ImageType::Unknown : found->ofImage;
}

}
