#include "pagelib/devices/pictures/Image.h"
#include "metafile/Metafile.h"
#include "pagelib/devices/Application.h"
#include "pagelib/devices/DalWin.h"
#include "pagelib/devices/pictures/BinaryImageCache.h"
#include "pagelib/devices/pictures/ImageDataSourceList.h"
#include "pagelib/devices/pictures/OffscreenDib.h"
#include <mutex>

namespace tyx {

namespace {

constexpr int screenDpi = 96;

// One picture is decoded at a time: threads that want the same one wait for it, and memory holds one in the making.
constinit std::mutex decodeLock;

std::optional<PictureInfo> Measure(const ImageDataSource& source, int page)
{
    constexpr int likelyHeaderSize = 1 << 16; // the rest of a photograph is read only when it is copied
    if (source.GetType() == PictureType::Jpeg)
        if (auto info = ReadPictureInfo(PictureType::Jpeg, source.Read(likelyHeaderSize))) return info;
    const std::lock_guard lock(decodeLock);
    return ReadPictureInfo(source.GetType(), source.Read(), page);
}

int UsableDpi(int own, int ofDocument)
{
    return own > 10 && own <= 9999 ? own : ofDocument > 0 ? ofDocument : screenDpi;
}

Size AtResolution(const PictureInfo& info, int dpi)
{
    return {
        std::max(MulDiv(info.size.width, dpi, info.xDpi), 1), std::max(MulDiv(info.size.height, dpi, info.yDpi), 1)};
}

}

Image::Ptr Image::Create(ImageDataSource::Ptr source, const PictureRequest& request)
{
    std::optional<PictureInfo> info = Measure(*source, request.page);
    if (!info) return nullptr;
    const bool isRaster = !tyx::IsMetafile(source->GetType());
    if (isRaster) {
        info->xDpi = UsableDpi(info->xDpi, request.defaultXDpi);
        info->yDpi = UsableDpi(info->yDpi, request.defaultYDpi);
    }
    if (IsSideways(request.rotation)) {
        std::swap(info->size.width, info->size.height);
        std::swap(info->xDpi, info->yDpi);
    }
    if (isRaster && request.flags & PictureRequest::scaledToGray) {
        info->size = AtResolution(*info, screenDpi);
        info->xDpi = info->yDpi = screenDpi;
    }
    return std::make_shared<Image>(std::move(source), request, *info);
}

Image::Image(ImageDataSource::Ptr source, const PictureRequest& request, const PictureInfo& info)
    : source(std::move(source)), request(request), info(info)
{}

Image::~Image() { BinaryImageCache::Forget(*this); }

int Image::DetailFor(Size place, int resolution) const
{
    return IsMetafile() ? Rescaled(std::max(place.width, place.height), resolution, unitsPerInch) : resolution;
}

Bitmap Image::GetDIB(int detail) const
{
    const int variant = IsMetafile() ? detail : 0;
    const std::lock_guard lock(decodeLock);
    if (Bitmap kept = BinaryImageCache::Find(*this, variant)) return kept;
    BinaryImageCache::Trim(1);
    const Bitmap made = IsMetafile() ? PaintMetafile(detail) : Decode();
    if (made && request.flags & PictureRequest::cached) BinaryImageCache::Register(*this, variant, made);
    return made;
}

Bitmap Image::GetDownsampledDIB(int detail, bool smooth) const
{
    const Bitmap whole = GetDIB(detail);
    const int finest = std::max(info.xDpi, info.yDpi);
    if (IsMetafile() || detail <= 0 || detail >= finest) return whole;
    const auto reduced = [&](int count) { return std::max(Rescaled(count, detail, finest), 1); };
    const Size size{reduced(whole.GetSize().width), reduced(whole.GetSize().height)};
    if (size == whole.GetSize()) return whole;
    Bitmap smaller = smooth ? whole.Rescaled(size) : whole.Sampled(size);
    return smaller ? std::move(smaller).WithResolution(reduced(info.xDpi), reduced(info.yDpi)) : whole;
}

std::shared_ptr<const CMetafile> Image::GetMetafile() const
{
    if (!IsMetafile() || !EnsureApplication()) return nullptr;
    const auto file = CMetafile::Read(QByteArray::fromStdString(source->Read()));
    return file ? std::make_shared<CMetafile>(*file) : nullptr;
}

Image::Ptr Image::Upright() const
{
    PictureRequest plain = request;
    plain.rotation = 0;
    plain.flags &= ~PictureRequest::scaledToGray;
    return ImageDataSourceList::GetImage(source, plain);
}

Bitmap Image::Decode() const
{
    Bitmap bitmap = Bitmap::Load(source->GetType(), source->Read(), request.page).Rotated(request.rotation);
    if (request.flags & PictureRequest::scaledToGray)
        if (const Bitmap gray = bitmap.Rescaled(info.size)) bitmap = gray;
    return std::move(bitmap).WithResolution(info.xDpi, info.yDpi);
}

Bitmap Image::PaintMetafile(int longerSide) const
{
    const auto file = GetMetafile();
    if (!file) return {};
    const double width = double(info.size.width) / info.xDpi, height = double(info.size.height) / info.yDpi;
    const auto pixels = [&](double side) {
        return std::max(Truncated(longerSide * side / std::max(width, height)), 1);
    };
    const Size size{pixels(width), pixels(height)};
    return PaintOffscreenDib(size, screenDpi, screenDpi, 24, [&](DalWin& device) {
        device.PlayMetafile(*file, {0, 0, size.width, size.height}, request.rotation);
    });
}

}
