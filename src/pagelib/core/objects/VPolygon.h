#pragma once
#include "pagelib/core/objects/PolyLine.h"

namespace tyx {

/// A polyline whose runs are closed and filled. It has no gradient: those modes fill with the plain colour.
class VPolygon : public PolyLine {
public:
    VPolygon(const DocData& document, int capacity);
    explicit VPolygon(const StreamContext& in);

    Fill* GetFill() override { return &fill; }
    void Write(const StreamContext& out) const override;
    void ExportTo(ObjectExporter& exporter) const override { exporter.ExportPolygon(*this); }

    Fill fill;

private:
    void Paint(WYSIWYG& context) const override;
};

}
