#pragma once
#include "pagelib/core/objects/Frame.h"
#include "pagelib/devices/pictures/Image.h"

namespace tyx {

struct ExportOptions;

/// A picture in a frame. One that cannot be loaded leaves its error in the document, and shows as a crossed box.
class CTyxPicture : public Frame {
public:
    /// Turned, and of the page, that the drawing state names. A free side follows from the picture's resolution.
    CTyxPicture(DocData& document, const Rect& requested, ImageDataSource::Ptr source, std::uint16_t pictureFlags);
    explicit CTyxPicture(const StreamContext& in);
    explicit CTyxPicture(const DocData& document); // without a size or an image

    void Load(DocData& document, ImageDataSource::Ptr source, int rotation, int page); // the rectangle stays

    void Write(const StreamContext& out) const override;
    void ExportTo(ObjectExporter& exporter) const override { exporter.ExportPicture(*this); }
    void ReleaseDeviceBitmap() const override;
    int GetDetail(const ExportOptions& options) const; // for its image

    static constexpr std::uint16_t storedFlags = 0xE5FF;    // those that files keep
    static constexpr std::uint16_t fromDictionary = 0x0800; // a file has brought its bytes: its name may lead nowhere

    Image::Ptr image;               // or null
    std::uint16_t pictureFlags = 0; // of PictureFlag
    bool unscaled = true;           // its rectangle has the picture's natural size

protected:
    void Paint(WYSIWYG& context) const override;

private:
    void AdjustSize(int rotation);
    bool PaintImage(WYSIWYG& context) const;
    Bitmap GetDeviceBitmap(Size size) const;

    mutable Bitmap deviceBitmap; // as small as a screen last showed it
    mutable Size deviceSize;
};

}
