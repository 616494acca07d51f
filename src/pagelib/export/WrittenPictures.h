#pragma once
#include "pagelib/core/ExportOptions.h"
#include "pagelib/core/objects/TyxPicture.h"
#include <functional>
#include <map>
#include <span>

namespace tyx {

/// A picture as an export stores it.
struct PictureFile {
    std::string bytes; // none when the picture is gone or cannot be decoded
    PictureType type = PictureType::Png;

    static PictureFile CopyOf(const Image& image);                                      // its source, unchanged
    static PictureFile PngOf(const CTyxPicture& picture, const ExportOptions& options); // its page, turned and reduced
    /// For a reader that knows `types`, but neither turns a picture nor looks for its page.
    static PictureFile For(
        const CTyxPicture& picture, std::span<const PictureType> types, const ExportOptions& options);

    explicit operator bool() const { return !bytes.empty(); }
    std::string_view GetExtension() const; // with its dot
};

/// Whether a reader that knows `types` shows this image when it is given the source as it is.
bool ShowsUnchanged(const Image& image, std::span<const PictureType> types);

/// The pictures that one export has written: each once for its source, page and rotation, however often it is placed. A
/// metafile, which has no pixels of its own, is written for each size.
///
///     const std::string& name = pictures.NameOf(picture, [&] { return Store(PictureFile::PngOf(picture, options)); });
class WrittenPictures {
public:
    /// What `write` answered when the picture was first met.
    const std::string& NameOf(const CTyxPicture& picture, const std::function<std::string()>& write);

private:
    std::map<std::tuple<std::string, int, int, int>, std::string> names;
};

}
