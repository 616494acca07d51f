#pragma once
#include "pagelib/core/objects/TyxObject.h"
#include <span>
#include <vector>

namespace tyx {

/// Runs of joined points, which the host adds one by one. A point with a negative x ends a run.
class PolyLine : public TyxObject {
public:
    PolyLine(const DocData& document, int capacity, TyxObjectKind kind = TyxObjectKind::PolyLine);
    explicit PolyLine(const StreamContext& in, TyxObjectKind kind = TyxObjectKind::PolyLine);

    Pen* GetPen() override { return &pen; }
    void AddPoint(Point point);                          // beyond the capacity it is dropped
    std::vector<std::span<const Point>> GetRuns() const; // none is empty

    Rect GetBoundingRect() const override { return rect.Grown(pen.size / 2); }
    void Write(const StreamContext& out) const override;
    void ExportTo(ObjectExporter& exporter) const override { exporter.ExportPolyLine(*this); }

    Pen pen;
    int capacity;
    std::vector<Point> points;

protected:
    void Paint(WYSIWYG& context) const override;
    std::vector<std::vector<Point>> GetDeviceRuns(const WYSIWYG& context) const; // those of two points and more
};

}
