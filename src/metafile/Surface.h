#pragma once
#include <QPainter>
#include <QPainterPath>

namespace metafile {

/// What may be drawn on: the inside of the box and of every path.
struct Clip {
    std::optional<QRectF> box;
    QList<QPainterPath> paths;
};

/// How a shape combines with what is below. Where two must fit to the pixel, neither may cover one by half.
struct Mix {
    QPainter::CompositionMode mode = QPainter::CompositionMode_SourceOver;
    bool sharp = false;
};

/// All that reaches the painter passes here. The painter takes minutes over some shapes that a file describes in a few
/// bytes, so the cost of each is estimated first and taken from a fixed allowance; once that is spent nothing more is
/// drawn. Estimates, and not a clock, so that a file gives the same picture on a busy machine.
///
/// Its units are the pixels of the target, or larger ones when those would be more than 4096 a side.
class CSurface {
public:
    CSurface(QPainter& painter, const QRectF& target);
    ~CSurface();
    CSurface(const CSurface&) = delete;
    CSurface& operator=(const CSurface&) = delete;

    QRectF GetArea() const { return area; }
    static QPainterPath Place(QPainterPath path, const QTransform& transform); // every path below has passed here

    void SetClip(const Clip& clip);
    void Fill(const QPainterPath& path, const QBrush& brush, Mix mix = {});
    void Stroke(const QPainterPath& path, QPen pen, double width, const QList<double>& dashes, Mix mix);
    void DrawImage(QImage image, const QTransform& transform, double opacity);

    bool Spend(double nanoseconds); // false when the allowance does not cover it
    void GiveUp() { allowance = -1; }
    bool HasGivenUp() const { return allowance < 0; }

private:
    double CostOfEdges(const QPainterPath& path) const;
    double CostOfPixels(const QRectF& box, double each) const;
    bool ApplyClip();

    QPainter& painter;
    QRectF area;
    double pixel = 1;
    double allowance = 3e9;
    Clip clip;
    bool clipChanged = false;
};

}
