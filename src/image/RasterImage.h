#pragma once
#include "image/Sampling.h"
#include <array>
#include <functional>
#include <optional>
#include <QImage>
#include <QRegion>
#include <span>
#include <vector>
class QPainter;

/// The formats of picture files. Unknown asks for detection.
enum class ImageType { Unknown, Bmp, Gif, Jpeg, Png, Ico, Tiff, Tga, Pcx, Wbmp, Wmf, Jp2, Jpc, Pgx, Pnm, Ras };

/// A picture, whatever file it came from:
///
///     CRasterImage logo;
///     if (logo.Load(path)) logo.DrawInRect(painter, place);
///
/// Pixels are palette indexes of 1, 4 or 8 bits (the leftmost in the high bits of a byte) or three bytes: blue, green,
/// red. Rows are padded to four bytes, and y counts from the BOTTOM. What fails leaves the picture as it was.
class CRasterImage {
public:
    static constexpr qint64 maxBytes = 800'000'000;     // a few bytes of a file can announce any size
    static bool IsTooLarge(qint64 width, qint64 height) // on its way to the screen each pixel can become four bytes
    {
        return height > 0 && width > maxBytes / 4 / height;
    }

    CRasterImage() = default;
    CRasterImage(int width, int height, int bits) { Create(width, height, bits); }

    /// All black. Other numbers of bits become the next of 1, 4, 8 and 24. False when it is too large.
    bool Create(qint64 width, qint64 height, int bits, ImageType type = ImageType::Unknown);
    void Destroy();
    void Clear(uchar value = 0); // every pixel becomes that index, or that grey

    bool IsValid() const { return !pixels.empty(); }
    int GetWidth() const { return width; }
    int GetHeight() const { return height; }
    QSize GetDimensions() const { return {width, height}; }
    int GetBpp() const { return bits; }
    int GetRowBytes() const { return rowBytes; }
    qint64 GetSize() const; // bytes of header, palette and pixels in a BMP file; 0 when empty
    enum ColorType { Indexed = 1, TrueColor = 2, WithAlphaPlane = 4 };
    ColorType GetColorType() const { return AlphaIsValid() ? WithAlphaPlane : IsIndexed() ? Indexed : TrueColor; }
    ImageType GetType() const { return type; }
    QString GetLastError() const { return lastError; }

    // ---- Files

    bool Load(const QString& path, ImageType type = ImageType::Unknown); // a file of another type is read too
    bool Save(const QString& path, ImageType type) const;
    bool Decode(QIODevice& from, ImageType type = ImageType::Unknown);
    bool Encode(QIODevice& to, ImageType type) const;
    static QSize ReadSize(const QString& path); // from the headers alone; 0 x 0 when it is no picture

    // What the caller chooses. It outlasts Load and Create.
    int GetFrame() const { return settings.frame; }
    void SetFrame(int frame) { settings.frame = frame; } // the frame, icon or page that is loaded next
    int GetJpegQuality() const { return settings.quality; }
    void SetJpegQuality(int percent) { settings.quality = percent; }
    int GetJpegScale() const { return settings.jpegScale; }
    void SetJpegScale(int divisor) { settings.jpegScale = divisor; }
    static int JpegScaleFor(QSize size, int enough); // the greatest that leaves the longer side that many pixels
    quint32 GetCodecOption(ImageType of = ImageType::Unknown) const; // see each codec; Unknown is the picture's type
    bool SetCodecOption(quint32 value, ImageType of = ImageType::Unknown);
    int GetAlphaMax() const { return settings.alphaMax; }
    void SetAlphaMax(uchar opacity); // of the whole of a picture that has transparency
    void Enable(bool isDrawn) { settings.isEnabled = isDrawn; }

    /// Is told how far a decoding, a resampling or a turn has come. To answer false makes that fail with "Cancelled".
    void SetProgressHandler(std::function<bool(int percent)> goesOn) { settings.goesOn = std::move(goesOn); }

    // What a file tells besides its pixels.
    int GetNumFrames() const { return info.frames; } // known too when the frame that was asked for is missing
    void SetNumFrames(int frames) { info.frames = frames; }
    int GetFrameDelay() const { return info.frameDelay; } // hundredths of a second
    void SetFrameDelay(int delay) { info.frameDelay = delay; }
    QPoint GetOffset() const { return info.offset; }
    void SetOffset(int x, int y) { info.offset = {x, y}; }
    int GetXDPI() const { return info.xDpi; }
    int GetYDPI() const { return info.yDpi; }
    void SetXDPI(double dpi); // cut to a whole number; 96 when it makes no sense
    void SetYDPI(double dpi);

    // ---- Showing

    /// A negative width or height is the picture's own. False when nothing was drawn.
    bool Draw(QPainter& painter, QPoint at, QSize size = {-1, -1}, const QRect& clip = {}, bool smooth = false) const;
    bool DrawInRect(QPainter& painter, const QRect& place, const QRect& clip = {}, bool smooth = false) const;
    QImage ToBitmap() const;               // with every kind of transparency; converted once
    bool FromBitmap(const QImage& bitmap); // without its transparency
    bool FromIcon(const QImage& icon);     // with it

    // ---- Pixels

    bool IsInside(int x, int y) const { return x >= 0 && x < width && y >= 0 && y < height; }
    const uchar* GetBits(int y = 0) const { return IsInside(0, y) ? pixels.data() + qint64(y) * rowBytes : nullptr; }
    uchar* GetBits(int y = 0);
    const uchar* GetLine(int fromTop) const { return GetBits(height - 1 - fromTop); }
    uchar* GetLine(int fromTop) { return GetBits(height - 1 - fromTop); }
    uchar* GetPixelPointer(int x, int y) { return bits == 24 && IsInside(x, y) ? GetBits(y) + 3 * x : nullptr; }

    // Outside the picture nothing is set, and what is read is the transparent colour, or else the first pixel.
    int GetPixelIndex(int x, int y) const;
    void SetPixelIndex(int x, int y, int index);
    QRgb GetPixelColor(int x, int y) const; // with the alpha of the plane, or else of the palette
    void SetPixelColor(int x, int y, QRgb color, bool withAlpha = false); // the nearest of a palette

    // ---- Palette: 2, 16 or 256 entries, which may have an alpha; none for 24 bits

    bool IsIndexed() const { return !palette.empty(); }
    int GetNumColors() const { return int(palette.size()); }
    int GetPaletteSize() const { return 4 * GetNumColors(); } // in bytes
    std::span<const QRgb> GetPalette() const { return palette; }
    QRgb GetPaletteColor(int index) const; // black beyond the palette
    void SetPaletteColor(int index, QRgb color);
    void SetPalette(std::span<const QRgb> colors); // as many as there is room for
    void SetGrayPalette();
    bool IsGrayScale() const; // every index is its own grey
    void SwapIndex(int a, int b);
    int NearestPaletteIndex(QRgb color) const;
    void SetImportantColors(int count) { info.importantColors = count; } // the nearest is among these; 0 for all

    // ---- Transparency: one index or colour, a plane of a byte a pixel (255 is opaque), or the palette's alpha

    bool IsTransparent() const { return info.transIndex >= 0; }
    int GetTransIndex() const { return info.transIndex; }
    void SetTransIndex(int index); // -1 for none; with 24 bits any other makes the transparent colour count
    QRgb GetTransColor() const;
    void SetTransColor(QRgb color);
    bool IsTransparent(int x, int y) const; // that pixel has the index, or the colour

    bool AlphaIsValid() const { return !alpha.empty(); }
    bool AlphaPaletteIsValid() const;
    bool AlphaCreate(); // opaque
    void AlphaDelete();
    int AlphaGet(int x, int y) const; // 0 outside, or without a plane
    void AlphaSet(int x, int y, uchar opacity);
    const uchar* AlphaGetPointer(int x, int y) const; // null there
    uchar* AlphaGetPointer(int x, int y);
    bool AlphaCopy(const CRasterImage& source);     // its plane and its alpha maximum; both need the same size
    bool AlphaFromGray(const CRasterImage& source); // its greys
    bool AlphaFlip();                               // the plane alone; false without one
    bool AlphaMirror();

    // ---- Selection: the pixels that Invert changes, which are all of them until one is made

    void SelectionAdd(const QRegion& area);
    void SelectionDelete() { selection.reset(); }
    bool SelectionIsInside(int x, int y) const;
    bool SelectionCopy(const CRasterImage& source); // of the same size
    QRect GetSelectionBox() const { return selection.value_or(QRegion()).boundingRect(); }

    // ---- Transforms, false for an empty picture

    /// A picture that shrinks is averaged, unless that is disabled.
    bool Resample(QSize size, Interpolation method, Overflow overflow, bool disableAveraging = false);
    bool ToGrayScale();
    bool Invert();
    bool Flip(); // upside down
    bool Mirror();
    bool RotateLeft();
    bool RotateRight();

private:
    bool Fail(const QString& text) const;
    static constexpr char cancelled[] = "Cancelled";
    bool GoesOn(qint64 done, qint64 all) const; // asks the progress handler
    bool DecodeAs(QIODevice& from, const struct ImageFormat& format);
    CRasterImage Blank(QSize size, int bits) const;
    template <class Source> bool Rearrange(QSize size, Source source);

    int width = 0, height = 0, bits = 0, rowBytes = 0;
    ImageType type = ImageType::Unknown;
    std::vector<QRgb> palette;
    std::vector<uchar> pixels, alpha;
    std::optional<QRegion> selection;
    struct {
        int frame = 0, quality = 90, jpegScale = 0, alphaMax = 255;
        bool isEnabled = true;
        std::array<quint32, 16> codecOptions{};
        std::function<bool(int)> goesOn;
    } settings;
    struct {
        int frames = 0, frameDelay = 0, xDpi = 96, yDpi = 96, transIndex = -1, importantColors = 0;
        QRgb transColor = qRgb(0, 0, 0);
        QPoint offset;
    } info;
    mutable QString lastError;
    mutable std::optional<QImage> shown; // until anything changes
};

inline int Luminance(QRgb color) { return (qRed(color) * 306 + qGreen(color) * 601 + qBlue(color) * 117) >> 10; }

inline QRgb FromBgr(const uchar* pixel) { return qRgb(pixel[2], pixel[1], pixel[0]); }
inline void ToBgr(QRgb color, uchar* pixel)
{
    pixel[0] = qBlue(color), pixel[1] = qGreen(color), pixel[2] = qRed(color);
}

/// The bytes of a row that is padded to four.
inline qint64 PaddedRowBytes(qint64 width, int bits) { return (width * bits + 31) / 32 * 4; }

/// The value of pixel x in a row of 1, 2, 4 or 8 bits a pixel, the leftmost in the high bits.
inline int PackedIndex(const uchar* row, qint64 x, int bits)
{
    return row[x * bits / 8] >> (8 - bits - x * bits % 8) & ((1 << bits) - 1);
}
