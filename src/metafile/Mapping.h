#pragma once
#include <QTransform>

namespace metafile {

/// From the coordinates of records to those of the device for which they were made: first the world transform, then
/// the window is laid onto the viewport.
class CMapping {
public:
    enum Mode { Text = 1, LoMetric, HiMetric, LoEnglish, HiEnglish, Twips, Isotropic, Anisotropic };

    explicit CMapping(QSizeF perMillimetre) : perMillimetre(perMillimetre) {}

    void SetMode(int mode);
    void SetExtent(QRectF& area, QSizeF extent);                     // of window or viewport, where the mode lets it
    void ScaleExtent(QRectF& area, QSizeF factors, QSizeF divisors); // the same
    QTransform GetPageTransform() const;                             // without the world
    QTransform GetTransform() const { return world * GetPageTransform(); }

    QTransform world;
    QRectF window{0, 0, 1, 1}, viewport{0, 0, 1, 1}; // a negative extent turns its axis round

private:
    QSizeF perMillimetre;
    int mode = Text;
};

}
