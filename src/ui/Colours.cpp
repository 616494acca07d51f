#include "ui/Colours.h"
#include <array>
#include <cmath>

static double Luminance(const QColor& colour)
{
    static const auto light = [] { // of each value of a channel: grids ask for every cell
        std::array<double, 256> table;
        for (size_t i = 0; i < table.size(); ++i) {
            const double value = double(i) / 255;
            table[i] = value <= 0.04045 ? value / 12.92 : std::pow((value + 0.055) / 1.055, 2.4);
        }
        return table;
    }();
    const QRgb rgb = colour.rgb();
    return 0.2126 * light[size_t(qRed(rgb))] + 0.7152 * light[size_t(qGreen(rgb))] + 0.0722 * light[size_t(qBlue(rgb))];
}

double Contrast(const QColor& a, const QColor& b)
{
    const double ratio = (Luminance(a) + 0.05) / (Luminance(b) + 0.05);
    return std::max(ratio, 1 / ratio);
}

QColor Readable(const QColor& colour, const QColor& other)
{
    if (Contrast(colour, other) >= readableContrast) return colour;
    const int step = Contrast(Qt::white, other) > Contrast(Qt::black, other) ? 3 : -3; // one of them is always enough
    const QColor hsl = colour.toHsl();
    QColor changed = colour;
    for (int lightness = hsl.lightness(); Contrast(changed, other) < readableContrast;) {
        lightness = std::clamp(lightness + step, 0, 255);
        changed = QColor::fromHsl(hsl.hslHue(), hsl.hslSaturation(), lightness).toRgb();
    }
    return changed;
}

CellColours Readable(const CellColours& given)
{
    const auto& [text, background] = given;
    if (Contrast(text, background) >= readableContrast) return given;
    const auto colourfulness = [](const QColor& colour) { return colour.hsvSaturation() * colour.value(); };
    if (colourfulness(text) < colourfulness(background)) return {text, Readable(background, text)};
    return {Readable(text, background), background};
}

QColor Blend(const QColor& a, const QColor& b)
{
    return {(a.red() + b.red()) / 2, (a.green() + b.green()) / 2, (a.blue() + b.blue()) / 2};
}

QColor Pale(const QColor& colour)
{
    return QColor::fromHsl(colour.hslHue(), colour.hslSaturation() * 2 / 3, 204).toRgb();
}
