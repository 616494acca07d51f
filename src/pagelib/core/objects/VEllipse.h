#pragma once
#include "pagelib/core/objects/Frame.h"

namespace tyx {

/// The ellipse that touches the four sides of its box.
class VEllipse : public Frame {
public:
    VEllipse(const DocData& document, const Rect& requested) : Frame(document, requested, TyxObjectKind::Ellipse) {}
    explicit VEllipse(const StreamContext& in) : Frame(in, TyxObjectKind::Ellipse) {}

    void ExportTo(ObjectExporter& exporter) const override { exporter.ExportEllipse(*this); }

private:
    void Paint(WYSIWYG& context) const override;
};

}
