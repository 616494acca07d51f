#pragma once
#include "pagelib/devices/pictures/Bitmap.h"
#include "pagelib/devices/pictures/ImageDataSource.h"
#include "pagelib/devices/pictures/PictureInfo.h"

class CMetafile;

namespace tyx {

/// How a picture object wants to see its source.
struct PictureRequest {
    static constexpr std::uint16_t flagMask = 0x4342, cached = 0x0002, scaledToGray = 0x0200;

    int rotation = 0; // clockwise, by quarters
    std::uint16_t flags = 0;
    int page = 1;
    int defaultXDpi = 96, defaultYDpi = 96; // for a picture that tells none

    bool operator==(const PictureRequest&) const = default;
};

/// One source seen through one request: measured, but not decoded until a device asks. Images come from
/// ImageDataSourceList, which shares them among all documents and threads.
class Image {
public:
    using Ptr = std::shared_ptr<const Image>;

    static Ptr Create(ImageDataSource::Ptr source, const PictureRequest& request); // null for what is no picture
    Image(ImageDataSource::Ptr source, const PictureRequest& request, const PictureInfo& info);
    Image(const Image&) = delete;
    ~Image();

    bool IsMetafile() const { return tyx::IsMetafile(source->GetType()); }

    /// What the next two need in a place of that size: a metafile's longer side in pixels, or else the resolution.
    int DetailFor(Size place, int resolution) const;

    /// Turned and scaled as requested; null when it cannot be decoded. Only a metafile is painted for the detail.
    Bitmap GetDIB(int detail) const;
    Bitmap GetDownsampledDIB(int detail, bool smooth) const; // the same, but no finer than that
    std::shared_ptr<const CMetafile> GetMetafile() const;    // not turned; null where Qt cannot paint
    Ptr Upright() const;                                     // neither turned nor scaled

    const ImageDataSource::Ptr source;
    const PictureRequest request;
    const PictureInfo info; // turned and scaled, and always with a resolution

private:
    Bitmap Decode() const;
    Bitmap PaintMetafile(int longerSide) const;
};

}
