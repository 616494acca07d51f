#include "image/Sampler.h"
#include <cmath>
#include <numbers>

namespace {

using std::numbers::pi;

class ColorSum {
public:
    void Add(QRgb color, double weight)
    {
        red += weight * qRed(color), green += weight * qGreen(color), blue += weight * qBlue(color);
        alpha += weight * qAlpha(color);
    }
    QRgb In(const CRasterImage& image) const
    {
        const int opacity = image.AlphaIsValid() ? ChannelOfSum(alpha) : 255;
        return qRgba(ChannelOfSum(red), ChannelOfSum(green), ChannelOfSum(blue), opacity);
    }

private:
    double red = 0, green = 0, blue = 0, alpha = 0;
};

double SineOverX(double x) { return x == 0 ? 1 : std::sin(pi * x) / (pi * x); }
double Square(double x) { return x * x; }
double PositiveCube(double x) { return x > 0 ? x * x * x : 0; }

int Whole(double coordinate) { return int(std::clamp(coordinate, -1e9, 1e9)); }
QPoint CellOf(QPointF at) { return {Whole(at.x()) - (at.x() < 0), Whole(at.y()) - (at.y() < 0)}; }

bool Wraps(Overflow overflow) { return overflow >= Overflow::Wrap && overflow <= Overflow::Mirror; }

double Wrapped(double at, int length, Overflow overflow)
{
    if (overflow == Overflow::Repeat) return std::clamp(at, 0.0, length - 1.0);
    if (!Wraps(overflow) || (at >= 0 && at < length)) return at;
    const double rest = std::fmod(at, length);
    if (overflow == Overflow::Wrap) return rest < 0 ? rest + length : rest;
    return at < 0 ? -rest : length - rest - 1;
}

QRgb Bilinear(const CImageSampler& sampler, QPointF at)
{
    const CRasterImage& image = sampler.image;
    const QPoint cell = CellOf(at);
    const int x = cell.x(), y = cell.y();
    double right = at.x() - x, up = at.y() - y, both = right * up;
    if (!image.IsIndexed() && image.IsInside(x, y) && image.IsInside(x + 1, y + 1)) { // in 256ths
        const auto cut = [](double weight) { return std::floor(weight * 256) / 256; };
        right = cut(right), up = cut(up), both = cut(right * up);
    }
    ColorSum sum;
    sum.Add(sampler.GetPixelWithOverflow(x, y), 1 - right - up + both);
    sum.Add(sampler.GetPixelWithOverflow(x + 1, y), right - both);
    sum.Add(sampler.GetPixelWithOverflow(x, y + 1), up - both);
    sum.Add(sampler.GetPixelWithOverflow(x + 1, y + 1), both);
    return sum.In(image);
}

QRgb Convolved(const CImageSampler& sampler, QPointF at, int radius)
{
    const QPoint first = CellOf(at) - QPoint(radius - 1, radius - 1);
    double columns[12];
    for (int i = 0; i < 2 * radius; ++i) columns[i] = Kernel(sampler.method, first.x() + i - at.x());
    ColorSum sum;
    for (int y = first.y(); y < first.y() + 2 * radius; ++y) {
        const double row = Kernel(sampler.method, y - at.y());
        for (int i = 0; i < 2 * radius; ++i) sum.Add(sampler.GetPixelWithOverflow(first.x() + i, y), row * columns[i]);
    }
    return sum.In(sampler.image);
}

}

double Kernel(Interpolation method, double x)
{
    const double a = std::abs(x);
    using Cubic = std::array<double, 4>; // from the third power down
    const auto pieces = [a](Cubic near, Cubic far = {}) {
        const Cubic& c = a < 1 ? near : far;
        return a < 2 ? ((c[0] * a + c[1]) * a + c[2]) * a + c[3] : 0;
    };
    using enum Interpolation;
    switch (method) {
    case BSpline: return (PositiveCube(2 - a) - 4 * PositiveCube(1 - a)) / 6;
    case Bicubic: return pieces({1, -2, 0, 1}, {-1, 5, -8, 4});
    case GeneralisedBicubic: // with a = -0.5, which is the next one
    case CatmullRom: return pieces({1.5, -2.5, 0, 1}, {-0.5, 2.5, -4, 2});
    case Lanczos: return a > 6 ? 0 : SineOverX(x) * SineOverX(x / 6);
    case NearestNeighbour:
    case Box: return x >= -0.5 && x < 0.5;
    case Hermite: return pieces({2, -3, 0, 1});
    case Hamming: return pieces({0.92 * 2, 0.92 * -3, 0, 1});
    case Sinc: return SineOverX(x);
    case Blackman: return 0.42 + 0.5 * std::cos(pi * x) + 0.08 * std::cos(2 * pi * x);
    case Bessel: return a == 0 ? pi / 4 : std::cyl_bessel_j(1, pi * a) / (2 * a);
    case Gaussian: return std::exp(-2 * x * x) * std::sqrt(2 / pi);
    case Quadratic: return a < 0.5 ? 0.75 - x * x : a < 1.5 ? 0.5 * Square(a - 1.5) : 0;
    case Mitchell: return pieces({7. / 6, -2, 0, 8. / 9}, {-7. / 18, 2, -10. / 3, 16. / 9});
    default: return std::max(1 - a, 0.0);
    }
}

QPointF CImageSampler::WrapCoordinates(QPointF at) const
{
    if (!image.IsValid()) return at;
    return {Wrapped(at.x(), image.GetWidth(), overflow), Wrapped(at.y(), image.GetHeight(), overflow)};
}

QRgb CImageSampler::GetPixelWithOverflow(int x, int y) const
{
    if (image.IsInside(x, y)) return image.GetPixelColor(x, y);
    if (Wraps(overflow) && image.IsValid()) {
        const QPoint inside = WrapCoordinates(QPointF(x, y)).toPoint();
        return image.GetPixelColor(inside.x(), inside.y());
    }
    if (overflow == Overflow::Transparent && image.AlphaIsValid()) return replacement & RGB_MASK;
    const bool takesTransparent = overflow == Overflow::Background || overflow == Overflow::Transparent;
    return takesTransparent && image.IsTransparent() ? image.GetTransColor() & RGB_MASK : replacement;
}

QRgb CImageSampler::SampleInterpolated(QPointF at) const
{
    if (method == Interpolation::NearestNeighbour)
        return GetPixelWithOverflow(Whole(at.x() + 0.5), Whole(at.y() + 0.5));
    const bool hasKernel = method >= Interpolation::BSpline && method <= Interpolation::CatmullRom;
    const int radius = method == Interpolation::Lanczos ? 6 : hasKernel ? 2 : 1;
    const QRect window(CellOf(at) - QPoint(radius - 1, radius - 1), QSize(2 * radius, 2 * radius));
    if (!window.intersects(QRect(QPoint(), image.GetDimensions()))) {
        if (!Wraps(overflow)) return GetPixelWithOverflow(-1, -1);
        at = WrapCoordinates(at);
    }
    return hasKernel ? Convolved(*this, at, radius) : Bilinear(*this, at);
}

QRgb CImageSampler::SampleArea(QPointF centre, QSizeF size) const
{
    if (size.isEmpty() || (size.width() <= 1 && size.height() <= 1)) return SampleInterpolated(centre);
    const QRectF area(centre - QPointF(size.width(), size.height()) / 2, size);
    const bool coversPixels = size.width() > 1 && size.height() > 1;
    const QPoint first = CellOf(area.topLeft() + QPointF(0.5, 0.5)),
                 last = CellOf(area.bottomRight() + QPointF(0.5, 0.5));
    ColorSum sum;
    for (int y = first.y(); y <= last.y(); ++y)
        for (int x = first.x(); x <= last.x(); ++x) {
            const QRectF part = area & QRectF(x - 0.5, y - 0.5, 1, 1);
            if (part.isEmpty()) continue;
            sum.Add(coversPixels ? GetPixelWithOverflow(x, y) : SampleInterpolated(part.center()),
                part.width() * part.height() / (size.width() * size.height()));
        }
    return sum.In(image);
}
