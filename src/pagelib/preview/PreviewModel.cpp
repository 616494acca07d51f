#include "pagelib/preview/PreviewModel.h"
#include <cmath>
#include <utility>

namespace tyx {

namespace {

constexpr double zoomSteps[] = {
    0.25, 0.33333333, 0.5, 0.57, 0.62, 0.66666666, 0.75, 1, 1.25, 1.5, 2, 3, 4, 6, 8, 12, 16, 24, 32};
constexpr int fittingMargin = 10;

double WithinAllScales(double scale)
{
    return std::clamp(scale, PreviewModel::leastScale, PreviewModel::greatestScale);
}

}

void PreviewModel::SetWindow(Size size, int scrollBarWidth, double dpiX, double dpiY)
{
    axes[Horizontal].window = size.width;
    axes[Vertical].window = size.height;
    axes[Horizontal].dpi = dpiX;
    axes[Vertical].dpi = dpiY;
    barWidth = scrollBarWidth;
    LayOut();
    const auto part = std::exchange(waitingPart, {});
    const auto point = std::exchange(waitingPoint, {});
    if (part) ZoomToPartOfPage(*part);
    if (point) ScrollToPointOfPage(*point);
}

void PreviewModel::SetPage(Size size, bool withScrollers)
{
    if (size == Size{X().page, Y().page} && withScrollers == hasScrollers) return;
    axes[Horizontal].page = size.width;
    axes[Vertical].page = size.height;
    hasScrollers = withScrollers;
    LayOut();
}

Point PreviewModel::ToPage(Point point) const
{
    return {Rescaled(Plus(point.x, X().GetOffset()), unitsPerInch, GetZoomedDpi(Horizontal)),
        Rescaled(Plus(point.y, Y().GetOffset()), unitsPerInch, GetZoomedDpi(Vertical))};
}

// ---- The scale

int PreviewModel::GetPercent() const { return int(scale * 100 + 1e-9); } // 0.57 * 100 is a hair below 57

void PreviewModel::SetMode(ScaleMode wanted)
{
    if (wanted == mode) return;
    mode = wanted;
    if (mode == ScaleMode::FullPage || mode == ScaleMode::PageWidth) waitingPart.reset();
    topOfView = Y().GetOffset() / FactorOf(Vertical);
    LayOut();
}

void PreviewModel::SetScale(double wanted)
{
    if (!std::isfinite(wanted)) return;
    mode = ScaleMode::Free;
    scale = Limited(wanted);
    waitingPart.reset();
    LayOut();
}

void PreviewModel::SetMinimumScale(double limit)
{
    if (std::isfinite(limit)) minimumScale = WithinAllScales(limit);
}

void PreviewModel::SetMaximumScale(double limit)
{
    if (std::isfinite(limit)) maximumScale = WithinAllScales(limit);
}

void PreviewModel::ZoomIn(std::optional<Point> at)
{
    const double* above = std::ranges::upper_bound(zoomSteps, scale);
    if (CanZoomIn()) ZoomAt(at, *above);
}

void PreviewModel::ZoomOut(std::optional<Point> at)
{
    const double* notBelow = std::ranges::lower_bound(zoomSteps, scale);
    if (CanZoomOut()) ZoomAt(at, notBelow[-1]);
}

void PreviewModel::ZoomAt(std::optional<Point> at, double wanted)
{
    Zoom(wanted, ToPage(at.value_or(Point{X().client / 2, Y().client / 2})));
}

void PreviewModel::ZoomToRect(const Rect& rect)
{
    const Point first = ToPage(rect.TopLeft()), second = ToPage(rect.BottomRight());
    ZoomToPartOfPage({first.x, first.y, second.x, second.y});
}

void PreviewModel::ZoomToPartOfPage(const Rect& part)
{
    const Rect area = part.Normalized();
    if (area.Width() == 0 || area.Height() == 0) return;
    const double fitting = std::min(FittingScale(Horizontal, UsableAlong(Horizontal), area.Width()),
        FittingScale(Vertical, UsableAlong(Vertical), area.Height()));
    Zoom(HasWindow() ? fitting : scale, area.Centre());
    if (!HasWindow()) waitingPart = area;
}

void PreviewModel::Zoom(double wanted, Point centreOnPage)
{
    if (mode != ScaleMode::ZoomTool) mode = ScaleMode::Free;
    scale = Limited(wanted);
    LayOut();
    ScrollToLength(Horizontal, centreOnPage.x - UsableAlong(Horizontal) / FactorOf(Horizontal) / 2);
    ScrollToLength(Vertical, centreOnPage.y - UsableAlong(Vertical) / FactorOf(Vertical) / 2);
}

double PreviewModel::FittingScale(Direction direction, int pixels, int length) const
{
    return pixels / axes[direction].dpi * unitsPerInch / std::max(length, 1);
}

// ---- Scrolling

void PreviewModel::ScrollTo(Direction direction, int position)
{
    axes[direction].position = std::clamp(position, 0, axes[direction].maximum);
    if (direction == Vertical) topOfView = Y().GetOffset() / FactorOf(Vertical);
}

void PreviewModel::ScrollToLength(Direction direction, double length)
{
    ScrollTo(direction, Truncated(length * FactorOf(direction) / line + 0.5));
}

void PreviewModel::ScrollToPointOfPage(Point topLeft)
{
    if (!HasWindow()) waitingPoint = topLeft;
    ScrollToLength(Horizontal, topLeft.x);
    ScrollToLength(Vertical, topLeft.y);
}

int PreviewModel::RangeOf(Direction direction) const
{
    if (!hasScrollers || mode == ScaleMode::FullPage) return 0;
    if (direction == Horizontal && mode == ScaleMode::PageWidth) return 0;
    const Axis& axis = axes[direction];
    const int beyondPage = direction == Horizontal ? 2 * line : 2 * line + 1;
    const int pixels = Rescaled(axis.page, GetZoomedDpi(direction), unitsPerInch);
    return std::max(Plus(pixels, beyondPage - axis.client) / line, 0);
}

void PreviewModel::FitPage()
{
    const double toWidth = FittingScale(Horizontal, X().client - fittingMargin, X().page);
    const double toHeight = FittingScale(Vertical, Y().client - fittingMargin, Y().page);
    if (mode == ScaleMode::PageWidth) scale = Limited(toWidth);
    if (mode == ScaleMode::FullPage) scale = Limited(std::min(toWidth, toHeight));
}

// A scroll bar takes room, and may so call for the other one. A bar that came stays, even if the page that is fitted
// beside it no longer needs it: else it would come and go without end.
void PreviewModel::LayOut()
{
    if (!HasWindow()) return;
    for (Axis& axis : axes) axis.client = axis.window;
    FitPage();
    for (const Direction direction : {Vertical, Horizontal, Vertical}) {
        const Direction across = direction == Vertical ? Horizontal : Vertical;
        if (RangeOf(direction) > 0) axes[across].client = UsableAlong(across);
    }
    FitPage();
    for (const Direction direction : {Horizontal, Vertical}) {
        Axis& axis = axes[direction];
        axis.maximum = RangeOf(direction);
        axis.position = std::min(axis.position, axis.maximum);
    }
    if (mode != ScaleMode::PageWidth) return;
    const double kept = topOfView;
    ScrollToLength(Vertical, kept);
    topOfView = kept;
}

}
