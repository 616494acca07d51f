#pragma once
#include "pagelib/devices/pictures/PictureType.h"
#include <optional>

namespace tyx {

/// What a picture tells of itself before its pixels.
struct PictureInfo {
    Size size;              // in pixels; of a metafile, in its own units
    int xDpi = 0, yDpi = 0; // 0 where it does not tell

    // What a PDF must know of a JPEG that it holds undecoded.
    int components = 0, bitsPerComponent = 0;
    bool inverted = false;
    std::int64_t jpegStart = 0;
};

/// Of a page, from 1, where the type has pages. None for bytes that are no such picture, or a picture too large to be
/// decoded. Only the rarer types have to be decoded for it.
std::optional<PictureInfo> ReadPictureInfo(PictureType type, std::string_view bytes, int page = 1);

}
