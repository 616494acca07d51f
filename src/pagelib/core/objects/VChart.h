#pragma once
#include "pagelib/charts/Chart.h"
#include "pagelib/core/objects/Frame.h"
#include <memory>

namespace tyx {

/// A chart in a box. It shares its data with the host and with other charts; its properties are its own.
class VChart : public Frame {
public:
    VChart(const DocData& document, const Rect& requested, std::shared_ptr<const ChartData> data, ChartType type);
    explicit VChart(const StreamContext& in);

    bool CanBeDrawn() const { return data && IsKnown(type); } // else it shows two diagonals
    bool IsStreamable() const override { return CanBeDrawn() && Frame::IsStreamable(); }
    void Write(const StreamContext& out) const override;
    void ExportTo(ObjectExporter& exporter) const override { exporter.ExportChart(*this); }

    ChartType type;
    std::shared_ptr<const ChartData> data;
    ChartProperties properties;

protected:
    void Paint(WYSIWYG& context) const override;
};

}
