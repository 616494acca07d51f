#include "pagelib/export/WrittenPictures.h"

namespace tyx {

PictureFile PictureFile::CopyOf(const Image& image) { return {image.source->Read(), image.source->GetType()}; }

PictureFile PictureFile::PngOf(const CTyxPicture& picture, const ExportOptions& options)
{
    return {picture.image->GetDownsampledDIB(picture.GetDetail(options), options.pictureQuality != 0)
            .Save(PictureType::Png)};
}

PictureFile PictureFile::For(
    const CTyxPicture& picture, std::span<const PictureType> types, const ExportOptions& options)
{
    return ShowsUnchanged(*picture.image, types) ? CopyOf(*picture.image) : PngOf(picture, options);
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

const std::string& WrittenPictures::NameOf(const CTyxPicture& picture, const std::function<std::string()>& write)
{
    const Image& image = *picture.image;
    constexpr int fine = 1000;
    const Rect place = picture.rect.Normalized();
    const int size = image.DetailFor({place.Width(), place.Height()}, fine);
    const auto [entry, isNew] =
        names.try_emplace({image.source->GetIdentity(), image.request.page, image.request.rotation, size});
    if (isNew) entry->second = write();
    return entry->second;
}

}
