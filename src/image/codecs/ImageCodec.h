#pragma once
#include "image/codecs/Bytes.h"
#include "image/RasterImage.h"

/// What the headers tell of one frame.
struct FrameInfo {
    int frames = 0;            // in the file
    QSize size;                // empty when it has no such frame, or Decode would refuse it
    double xDpi = 0, yDpi = 0; // 0 where the file does not tell
};

/// Reads and writes one format. An object serves for one file; Formats.cpp lists them all.
class CImageCodec {
public:
    virtual ~CImageCodec() = default;

    /// The size of the first picture, from the headers alone. Empty when Decode would refuse these headers: the next
    /// format is then asked.
    virtual QSize ReadSize(CByteReader& in) = 0;

    /// Fills an empty picture that has the caller's settings (frame, quality, options), and is dropped on failure.
    /// When its Create or AlphaCreate fails, false is all there is to say: the picture has the text.
    virtual bool Decode(CByteReader& in, CRasterImage& image) = 0;

    virtual bool Encode(const CRasterImage& image, CByteWriter& out) = 0; // of a picture that is not empty

    QString GetLastError() const { return lastError; }

protected:
    bool Fail(const QString& text)
    {
        lastError = text;
        return false;
    }

private:
    QString lastError;
};

inline double DpiOfPerMetre(double pixels) { return pixels * 0.0254 + 0.5; } // for SetXDPI, which cuts it
inline double DpiOfPerCentimetre(double pixels) { return pixels * 2.54 + 0.5; }
inline quint32 PerMetreOfDpi(int dpi) { return quint32(dpi / 0.0254 + 0.5); }

/// For formats without a palette, where 1 is white: a picture of one bit whose 0 is the brighter.
inline bool IsInverted(const CRasterImage& image)
{
    return image.GetBpp() == 1 && Luminance(image.GetPaletteColor(0)) > Luminance(image.GetPaletteColor(1));
}
