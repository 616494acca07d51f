#pragma once
#include "pagelib/devices/pictures/PictureType.h"
#include <memory>
#include <vector>

class CRasterImage;
class QImage;
struct FIBITMAP;

namespace tyx {

/// Pixels, which FreeImage holds. Copies share them, and no operation changes them. What could not be made is null,
/// and so is all that is made from it.
///
///     const Bitmap turned = Bitmap::Load(PictureType::Png, bytes).Rotated(900);
///     if (turned) stream.WriteText(turned.Save(PictureType::Png));
class Bitmap {
public:
    Bitmap() = default;

    /// With a palette (1, 4 or 8 bits) or 24 bits, and laid over white. ReadPictureInfo must have accepted the bytes.
    static Bitmap Load(PictureType type, std::string_view bytes, int page = 1);
    /// With 1, 4, 8, 16, 24 or 32 bits; up to 8, in the nearest colours of a fixed palette.
    static Bitmap FromImage(const QImage& image, int bitCount = 24);

    explicit operator bool() const { return dib != nullptr; }
    Size GetSize() const;
    int GetBitCount() const;
    int GetXDpi() const;
    int GetYDpi() const;
    std::size_t GetByteCount() const;
    bool IsShared() const { return dib.use_count() > 1; }
    std::vector<Color> GetPalette() const;
    std::string GetRow(int y) const; // from the top: indexes, or red, green and blue; of what Load can give

    Bitmap WithResolution(int xDpi, int yDpi) &&; // of a bitmap that was just made
    Bitmap Rotated(int rotation) const;           // clockwise, by quarters
    Bitmap Rescaled(Size size) const;             // each pixel from its surroundings: black and white become greys
    Bitmap Sampled(Size size) const;              // each pixel from the nearest one
    Bitmap Reduced(int dither) const;             // 1: black and white; 3 and 4: 256 colours out of 24 bits
    static bool Reduces(int dither, int bitCount);

    QImage ToImage() const;
    std::string Save(PictureType type, int options = 0) const; // empty when that failed
    /// The same, but only in a format that holds this colour depth. A TIFF or GIF may have `earlierPages`, a whole file.
    std::string SaveAsItIs(PictureType type, int options, std::string_view earlierPages = {}) const;

private:
    explicit Bitmap(FIBITMAP* made);
    Bitmap Made(FIBITMAP* from) const; // at this one's resolution
    Bitmap InBytes() const;            // of at least 8 bits
    Bitmap InStandardChannels() const;
    Bitmap ForPortableMap(PictureType type) const; // itself for any other format
    Bitmap OverWhite() const;
    static Bitmap FromPicture(const CRasterImage& picture);

    std::shared_ptr<FIBITMAP> dib;
};

}
