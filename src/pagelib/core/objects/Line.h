#pragma once
#include "pagelib/core/objects/TyxObject.h"

namespace tyx {

class Line : public TyxObject {
public:
    Line(const DocData& document, const Rect& requested); // from its top left to its bottom right, in any direction
    explicit Line(const StreamContext& in);

    Rect GetBoundingRect() const override { return rect.Grown(pen.size / 2); }
    void Write(const StreamContext& out) const override;
    void ExportTo(ObjectExporter& exporter) const override { exporter.ExportLine(*this); }

    Point from, to;
    Pen pen;

private:
    void Paint(WYSIWYG& context) const override;
};

}
