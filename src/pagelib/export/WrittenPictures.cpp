#include "pagelib/export/WrittenPictures.h"

namespace tyx {

PictureFile PictureFile::CopyOf(const Image& image) { return {image.source->Read(), image.source->GetType()}; }

PictureFile PictureFile::PngOf(const Image& image, const ExportOptions& options)
{
    return {image.GetDownsampledDIB(options.pictureResolution, options.pictureQuality != 0).Save(PictureType::Png)};
}

PictureFile PictureFile::For(const Image& image, std::span<const PictureType> types, const ExportOptions& options)
{
    return ShowsUnchanged(image, types) ? CopyOf(image) : PngOf(image, options);
}

std::string_view PictureFile::GetExtension() const
{
    using enum PictureType;
    static constexpr std::pair<PictureType, std::string_view> extensions[] = {{Bmp, ".bmp"},
        {Wmf, ".wmf"},
        {Emf, ".emf"},
        {Tiff, ".tif"},
        {Gif, ".gif"},
        {Pcx, ".pcx"},
        {Jpeg, ".jpg"},
        {Png, ".png"},
        {Icon, ".ico"},
        {Pbm, ".pbm"},
        {PhotoCd, ".pcd"},
        {Pgm, ".pgm"},
        {Ppm, ".ppm"},
        {Psd, ".psd"},
        {Xbm, ".xbm"},
        {Xpm, ".xpm"}};
    for (const auto& [known, extension] : extensions)
        if (known == type) return extension;
    return {};
}

bool ShowsUnchanged(const Image& image, std::span<const PictureType> types)
{
    return image.request.rotation == 0 && image.request.page <= 1 && std::ranges::count(types, image.source->GetType());
}

const std::string& WrittenPictures::NameOf(const Image& image, const std::function<std::string()>& write)
{
    const auto [entry, isNew] =
        names.try_emplace({image.source->GetIdentity(), image.request.page, image.request.rotation});
    if (isNew) entry->second = write();
    return entry->second;
}

}
