// CRasterImage in another size.
#include "image/Sampler.h"
#include <future>
#include <QThread>

namespace {

struct Band {
    int begin, end; // new rows
};

// Calls add(index, share) for the old rows or columns that a new one covers. Their shares make 1.
template <class Add> void ForEachCovered(int index, int oldLength, int newLength, Add add)
{
    const double scale = double(oldLength) / newLength, begin = index * scale, end = begin + scale;
    for (int i = int(begin); i < std::min<double>(end, oldLength); ++i)
        add(i, (std::min(end, i + 1.0) - std::max(begin, double(i))) / scale);
}

// What SampleArea gives where both sides shrink, but row by row: a photograph takes milliseconds instead of a second.
// rowOf(y) has a byte for each channel of each pixel; store(x, y, bytes) takes those of a new pixel.
template <int channels, class RowOf, class Store>
void Average(QSize from, QSize to, Band band, RowOf rowOf, Store store)
{
    std::vector<float> sums;
    for (int y = band.begin; y < band.end; ++y) {
        sums.assign(size_t(from.width()) * channels, 0);
        ForEachCovered(y, from.height(), to.height(), [&](int oldY, float share) {
            std::transform(sums.begin(), sums.end(), rowOf(oldY), sums.begin(), [share](float sum, uchar value) {
                return sum + share * value;
            });
        });
        for (int x = 0; x < to.width(); ++x) {
            double totals[channels] = {};
            ForEachCovered(x, from.width(), to.width(), [&](int oldX, double share) {
                for (int i = 0; i < channels; ++i) totals[i] += share * sums[oldX * channels + i];
            });
            uchar bytes[channels];
            std::ranges::transform(totals, bytes, ChannelOfSum);
            store(x, y, bytes);
        }
    }
}

void ShrinkBand(const CRasterImage& from, CRasterImage& to, Band band)
{
    std::vector<uchar> colors(from.IsIndexed() ? 3 * size_t(from.GetWidth()) : 0);
    const auto colorsOf = [&](int y) -> const uchar* {
        if (!from.IsIndexed()) return from.GetBits(y);
        for (int x = 0; x < from.GetWidth(); ++x) ToBgr(from.GetPixelColor(x, y), &colors[3 * size_t(x)]);
        return colors.data();
    };
    const auto setColor = [&](int x, int y, const uchar* pixel) { to.SetPixelColor(x, y, FromBgr(pixel)); };
    Average<3>(from.GetDimensions(), to.GetDimensions(), band, colorsOf, setColor);
    if (!from.AlphaIsValid()) return;
    const auto alphaOf = [&](int y) { return from.AlphaGetPointer(0, y); };
    const auto setAlpha = [&](int x, int y, const uchar* opacity) { to.AlphaSet(x, y, *opacity); };
    Average<1>(from.GetDimensions(), to.GetDimensions(), band, alphaOf, setAlpha);
}

// A large picture is shared among the processors. Each writes its own rows.
void Shrink(const CRasterImage& from, CRasterImage& to, Band band)
{
    const qint64 rows = band.end - band.begin, bytes = from.GetSize() * rows / to.GetHeight();
    const qint64 count = std::min<qint64>(1 + bytes / 1'000'000, QThread::idealThreadCount());
    const auto edge = [&](int i) { return int(band.begin + rows * i / count); };
    const auto shrink = [&](int i) { ShrinkBand(from, to, {edge(i), edge(i + 1)}); };
    std::vector<std::future<void>> others;
    for (int i = 1; i < count; ++i) others.push_back(std::async(shrink, i));
    shrink(0);
    for (auto& other : others) other.get();
}

void Interpolate(const CImageSampler& sampler, bool averages, CRasterImage& to, Band band)
{
    const QSizeF step(
        double(sampler.image.GetWidth()) / to.GetWidth(), double(sampler.image.GetHeight()) / to.GetHeight());
    for (int y = band.begin; y < band.end; ++y)
        for (int x = 0; x < to.GetWidth(); ++x) {
            const QPointF at((x + 0.5) * step.width() - 0.5, (y + 0.5) * step.height() - 0.5);
            to.SetPixelColor(x, y, averages ? sampler.SampleArea(at, step) : sampler.SampleInterpolated(at), true);
        }
}

}

bool CRasterImage::Resample(QSize size, Interpolation method, Overflow overflow, bool disableAveraging)
{
    if (size.isEmpty() || !IsValid()) return false;
    if (size == GetDimensions()) return true;
    CRasterImage resampled = Blank(size, bits);
    if (!resampled.IsValid()) return false;
    const bool shrinks = !disableAveraging && size.width() < width && size.height() < height;
    const int rows = settings.goesOn ? 1 : size.height(); // at a time
    for (int y = 0; y < size.height(); y += rows) {
        if (!GoesOn(y, size.height())) return false;
        if (shrinks) Shrink(*this, resampled, {y, y + rows});
        else Interpolate({*this, method, overflow}, !disableAveraging, resampled, {y, y + rows});
    }
    *this = std::move(resampled);
    return true;
}
