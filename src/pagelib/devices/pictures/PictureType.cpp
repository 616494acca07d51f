#include "pagelib/devices/pictures/PictureType.h"
#include "pagelib/base/Ascii.h"
#include "pagelib/devices/pictures/FreeImageMemory.h"

namespace tyx {

namespace {

using enum PictureType;

// In the order in which FreeImage tries them.
constexpr std::pair<PictureType, FREE_IMAGE_FORMAT> formats[] = {
    {Bmp, FIF_BMP},
    {Icon, FIF_ICO},
    {Jpeg, FIF_JPEG},
    {Jng, FIF_JNG},
    {Koala, FIF_KOALA},
    {Iff, FIF_LBM},
    {Mng, FIF_MNG},
    {Pbm, FIF_PBM},
    {RawPbm, FIF_PBMRAW},
    {PhotoCd, FIF_PCD},
    {Pcx, FIF_PCX},
    {Pgm, FIF_PGM},
    {RawPgm, FIF_PGMRAW},
    {Png, FIF_PNG},
    {Ppm, FIF_PPM},
    {RawPpm, FIF_PPMRAW},
    {SunRaster, FIF_RAS},
    {Targa, FIF_TARGA},
    {Tiff, FIF_TIFF},
    {Wbmp, FIF_WBMP},
    {Psd, FIF_PSD},
    {Cut, FIF_CUT},
    {Xbm, FIF_XBM},
    {Xpm, FIF_XPM},
    {Dds, FIF_DDS},
    {Gif, FIF_GIF},
    {Hdr, FIF_HDR},
    {FaxG3, FIF_FAXG3},
    {Sgi, FIF_SGI},
};

}

PictureType PictureTypeFromName(const std::string& fileName)
{
    const std::string extension = fileName.substr(std::min(fileName.rfind('.'), fileName.size()));
    if (EqualIgnoringCase(extension, ".wmf")) return Wmf;
    if (EqualIgnoringCase(extension, ".emf")) return Emf;
    const FREE_IMAGE_FORMAT named = FreeImage_GetFIFFromFilename(fileName.c_str());
    for (const auto& [type, format] : formats)
        if (format == named) return type;
    return None;
}

PictureType PictureTypeFromContent(std::string_view bytes)
{
    using namespace std::string_view_literals;
    if (bytes.empty()) return None;
    if (bytes.starts_with("\xD7\xCD\xC6\x9A")) return Wmf;
    if (bytes.starts_with("\1\0\0\0"sv)) return Emf;
    for (const auto& [type, format] : formats)
        if (FreeImage_ValidateFromMemory(format, OpenMemory(bytes).get())) return type;
    return None;
}

int FreeImageFormatOf(PictureType wanted)
{
    for (const auto& [type, format] : formats)
        if (type == wanted) return format;
    return FIF_UNKNOWN;
}

}
