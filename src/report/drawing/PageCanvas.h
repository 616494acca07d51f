#pragma once
#include "report/drawing/PageWalk.h"
#include "report/style/Looks.h"
#include "report/style/Units.h"
#include <QList>

class BoundGrid;
class QPainterPath;
struct PictureFile;
struct PlacedText;

/// What entities draw on: the screen, a printer or a file. Everything is in pixels of the page.
class PageCanvas {
public:
    virtual ~PageCanvas() = default;

    virtual void Fill(const PageRect& area, const Backdrop& ground) = 0; // never a transparent one
    virtual void Figure(const QPainterPath& path, const Stroke& stroke, const ShapeFill& fill) = 0;
    virtual void Text(const PlacedText& text) = 0;
    virtual void Image(const PageRect& area, const PictureFile& picture) = 0;
    virtual void MissingImage(const QString& /*name*/) {}
    virtual void Grid(const PageRect& area, const BoundGrid& grid) = 0;

    void Write(const PlacedText& text); // unless nothing of it could be seen
    void Line(const PageRect& ends, const Stroke& stroke);
    void Box(const PageRect& area, const Stroke& stroke, const ShapeFill& fill = {});
    void Ellipse(const PageRect& area, const Stroke& stroke, const ShapeFill& fill);

    bool Shows(const PageRect& area) const; // else there is no need to lay it out
    ScreenView view;
};

/// Dashes and gaps in turn, in widths of the line; none for a solid one.
QList<qreal> DashPattern(int style);
