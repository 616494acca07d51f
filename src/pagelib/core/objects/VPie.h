#pragma once
#include "pagelib/core/objects/Frame.h"

namespace tyx {

/// A sector of the ellipse in its box, clockwise from one ray to another. Angles count from twelve o'clock.
/// It has no shadow and no gradient.
class VPie : public Frame {
public:
    struct Angles {
        int begin, end;
    };
    VPie(const DocData& document, const Rect& requested, Angles angles);
    explicit VPie(const StreamContext& in);

    Angles GetAngles() const { return {AngleOf(begin), AngleOf(end)}; }
    void SetAngles(Angles angles);
    void Write(const StreamContext& out) const override;
    void ExportTo(ObjectExporter& exporter) const override { exporter.ExportPie(*this); }

    Point begin, end; // on the two rays

private:
    void Paint(WYSIWYG& context) const override;
    Point PointAt(int angle) const;
    int AngleOf(Point point) const;
};

}
