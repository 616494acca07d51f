#pragma once
#include "image/codecs/ImageCodec.h"
#include <memory>

struct ImageFormat {
    ImageType type;
    std::unique_ptr<CImageCodec> (*MakeCodec)();
    bool isTried = true; // by detection; not when the codec of an earlier line reads it too
    const char* writeError = "Write Error";
};

std::span<const ImageFormat> ImageFormats(); // in the order of detection
const ImageFormat* FindFormat(ImageType type);
