#pragma once
#include "pagelib/devices/pictures/Bitmap.h"

namespace tyx {

class Image;

/// The decoded pictures that are kept for all documents, 16 MB at first. It refuses none, but makes room by dropping
/// those that nobody uses, the one unused longest first.
namespace BinaryImageCache {

/// Drops all that is unused; but 0 only sets the limit while a document is open.
void SetCacheSize(int kilobytes);
int GetCacheSize();
int GetCacheUsed();

Bitmap Find(const Image& image, int variant);
void Register(const Image& image, int variant, const Bitmap& bitmap);
void Trim(std::int64_t bytesNeeded);
void Forget(const Image& image);

}

}
