#pragma once
#include "pagelib/base/Geometry.h"
#include <optional>

namespace tyx {

enum class ScaleMode { FullPage, PageWidth, ZoomTool, Free };

/// Which part of a page a window shows, and how large. It scrolls by whole lines of 30 pixels. Points and rectangles
/// are pixels of the client area, which is the window without its scroll bars, unless they are said to be the page's.
/// Until there is a window, it keeps what it is asked to show.
///
///     model.SetPage(page.size, true);
///     model.SetWindow({800, 600});
///     model.ZoomIn();
///     painter.translate(-model.X().GetOffset(), -model.Y().GetOffset());
class PreviewModel {
public:
    static constexpr int line = 30;
    static constexpr double leastScale = 0.25, greatestScale = 32;

    enum Direction { Horizontal, Vertical };
    struct Axis {
        int window = 0, client = 0;    // pixels
        int page = 0;                  // the document's units
        int position = 0, maximum = 0; // lines
        double dpi = 96;

        int GetOffset() const { return position * line; }
        int GetPageStep() const { return std::max(client / line - 1, 1); }
    };

    void SetWindow(Size size, int scrollBarWidth = 0, double dpiX = 96, double dpiY = 96);
    void SetPage(Size size, bool withScrollers);

    const Axis& Along(Direction direction) const { return axes[direction]; }
    const Axis& X() const { return axes[Horizontal]; }
    const Axis& Y() const { return axes[Vertical]; }
    double GetZoomedDpi(Direction direction) const { return scale * axes[direction].dpi; }
    Point ToPage(Point point) const;

    // ---- The scale

    ScaleMode GetMode() const { return mode; }
    double GetScale() const { return scale; }
    int GetPercent() const;
    bool CanZoomIn() const { return scale < maximumScale; }
    bool CanZoomOut() const { return scale > minimumScale; }

    void SetMode(ScaleMode wanted);
    void SetScale(double wanted); // in the free mode
    void SetMinimumScale(double limit);
    void SetMaximumScale(double limit);

    // These end the two fitting modes, and bring the point or the rectangle to the centre.
    void ZoomIn(std::optional<Point> at = {});
    void ZoomOut(std::optional<Point> at = {});
    void ZoomToRect(const Rect& rect);
    void ZoomToPartOfPage(const Rect& part);

    // ---- Scrolling

    void ScrollTo(Direction direction, int position);
    void ScrollBy(Direction direction, int lines) { ScrollTo(direction, Plus(axes[direction].position, lines)); }
    void ScrollToPointOfPage(Point topLeft);

private:
    bool HasWindow() const { return X().window > 0 && Y().window > 0; }
    double FactorOf(Direction direction) const { return GetZoomedDpi(direction) / unitsPerInch; }
    double FittingScale(Direction direction, int pixels, int length) const;
    double Limited(double wanted) const { return std::min(std::max(wanted, minimumScale), maximumScale); }
    int RangeOf(Direction direction) const;
    int UsableAlong(Direction direction) const { return std::max(axes[direction].window - barWidth, 1); }

    void LayOut();
    void FitPage();
    void ZoomAt(std::optional<Point> at, double wanted);
    void Zoom(double wanted, Point centreOnPage);
    void ScrollToLength(Direction direction, double length);

    Axis axes[2];
    int barWidth = 0;
    bool hasScrollers = true;
    ScaleMode mode = ScaleMode::PageWidth;
    double scale = 1, minimumScale = leastScale, maximumScale = greatestScale;
    double topOfView = 0; // on the page; kept apart, since whole lines would make it drift while a window is resized
    std::optional<Rect> waitingPart;
    std::optional<Point> waitingPoint;
};

}
