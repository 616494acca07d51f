#pragma once
#include "pagelib/base/Geometry.h"
#include <string>
#include <string_view>

enum class ImageType;

namespace tyx {

/// The format of a picture, as hosts and files name it.
enum class PictureType : std::uint8_t {
    Bmp = 0,
    Wmf = 5,
    Emf = 6,
    Tiff = 64,
    Gif,
    Pcx,
    Jpeg = 68,
    Png,
    Icon,
    Jng,
    Koala,
    Iff,
    Mng,
    Pbm,
    RawPbm,
    PhotoCd,
    Pgm,
    RawPgm,
    Ppm,
    RawPpm,
    SunRaster,
    Targa,
    Wbmp,
    Psd,
    Cut,
    Xbm,
    Xpm,
    Dds,
    Hdr,
    FaxG3,
    Sgi,
    None = 254,
    Detect = 255,
};

PictureType PictureTypeFromName(const std::string& fileName);
PictureType PictureTypeFromContent(std::string_view bytes);
int FreeImageFormatOf(PictureType type); // -1 when it does not know it
ImageType ImageTypeOf(PictureType type); // Unknown when `image` does not read all that FreeImage does

constexpr bool IsMetafile(PictureType type) { return type == PictureType::Wmf || type == PictureType::Emf; }

/// A few bytes can announce any size: no bitmap is made beyond this one.
constexpr bool FitsMemory(Size pixels)
{
    return pixels.width > 0 && pixels.height > 0 && std::int64_t(pixels.width) * pixels.height <= 200'000'000;
}

}
