#pragma once
#include "pagelib/core/objects/Frame.h"

namespace tyx {

/// A frame whose inside the host paints, when it is told to. A device without a painter gets that as a bitmap; a
/// document without a host to tell shows a crossed box.
class VUdo : public Frame {
public:
    VUdo(const DocData& document, const Rect& requested, std::int32_t parameter);
    explicit VUdo(const StreamContext& in);

    void Write(const StreamContext& out) const override;
    void ExportTo(ObjectExporter& exporter) const override { exporter.ExportUdo(*this); }

    std::int32_t parameter; // the host's

protected:
    void Paint(WYSIWYG& context) const override;

private:
    void LetHostPaint(WYSIWYG& context, DocData& document) const;
    void PaintAsBitmap(WYSIWYG& context, DocData& document) const;
};

}
