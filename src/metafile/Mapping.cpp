#include "metafile/Mapping.h"
#include <cmath>

namespace metafile {

void CMapping::SetMode(int newMode)
{
    if (newMode < Text || newMode > Anisotropic) return;
    mode = newMode;
    if (mode >= Isotropic) return;

    static constexpr double millimetres[] = {0.1, 0.01, 0.254, 0.0254, 25.4 / 1440}; // in a unit, from LoMetric on
    const QSizeF upwards(perMillimetre.width(), -perMillimetre.height());
    window.setSize({1, 1});
    viewport.setSize(mode == Text ? QSizeF(1, 1) : upwards * millimetres[mode - LoMetric]);
}

void CMapping::SetExtent(QRectF& area, QSizeF extent)
{
    if (mode >= Isotropic && std::isnormal(extent.width()) && std::isnormal(extent.height())) area.setSize(extent);
}

void CMapping::ScaleExtent(QRectF& area, QSizeF factors, QSizeF divisors)
{
    SetExtent(area,
        {area.width() * factors.width() / divisors.width(), area.height() * factors.height() / divisors.height()});
}

QTransform CMapping::GetPageTransform() const
{
    double x = viewport.width() / window.width(), y = viewport.height() / window.height();
    if (mode == Isotropic) {
        const double smaller = std::min(std::abs(x), std::abs(y));
        x = std::copysign(smaller, x);
        y = std::copysign(smaller, y);
    }
    return QTransform(x, 0, 0, y, viewport.x() - window.x() * x, viewport.y() - window.y() * y);
}

}
