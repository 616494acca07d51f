#pragma once
#include <optional>
#include <QByteArray>
#include <QRect>

class QPainter;

/// A picture made of drawing orders: a Windows metafile with its placeable header (WMF) or an enhanced one (EMF).
/// The bytes may come from anywhere: whatever they hold, playing takes some seconds at most. Text needs a
/// QGuiApplication. Other folders include this header and MetafileWriter.h only.
///
///     if (auto logo = CMetafile::Read(file.readAll())) logo->Play(painter, QRectF(10, 10, 200, 100));
class CMetafile {
public:
    enum Kind { Wmf, Emf };

    static constexpr int headerSize = 88;                          // enough to know all but the drawing
    static std::optional<CMetafile> Read(const QByteArray& bytes); // looks at the header only

    Kind GetKind() const { return kind; }
    QSize GetSize() const { return size; } // in the file's own units; may be empty
    int GetXDPI() const { return xDpi; }   // those units in an inch; 0 when the file does not tell
    int GetYDPI() const { return yDpi; }

    /// Stretches the picture over the rectangle and draws nothing outside it. The painter decides on antialiasing, and
    /// is left as it was; it must draw pixels, or shapes that combine with those below cover them. False when the file
    /// is damaged or too intricate: what came before that point is drawn.
    bool Play(QPainter& painter, const QRectF& target) const;

private:
    CMetafile() = default;
    bool ReadWmfHeader();
    bool ReadEmfHeader();

    QByteArray bytes;
    Kind kind = Wmf;
    QSize size;
    int xDpi = 0, yDpi = 0;
    QRectF frame;         // the picture on the device for which it was recorded
    QSizeF perMillimetre; // units of that device
};
