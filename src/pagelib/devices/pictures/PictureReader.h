#pragma once
#include "pagelib/devices/pictures/PictureInfo.h"

class CRasterImage;

/// Reads pictures without FreeImage, whose readers trust the file: every kind that `image` knows, and the simple ones.
namespace tyx::PictureReader {

bool Knows(PictureType type);

/// A page, from 1. Empty when the picture is damaged.
CRasterImage Read(PictureType type, std::string_view bytes, int page);

/// None when Read would fail; but of the kinds that may be large, only the headers are looked at. The resolution is
/// that of a TIFF.
std::optional<PictureInfo> Measure(PictureType type, std::string_view bytes, int page);

int CountPages(std::string_view bytes); // 0 for what is no picture

}
