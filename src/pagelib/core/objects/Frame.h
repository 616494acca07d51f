#pragma once
#include "pagelib/core/objects/TyxObject.h"
#include "pagelib/devices/DalTools.h"
#include <optional>

namespace tyx {

/// A box with its outline, fill, shadow and round corners; the base of everything that stands in a box.
class Frame : public TyxObject {
public:
    Frame(const DocData& document, const Rect& requested, TyxObjectKind kind = TyxObjectKind::Frame);
    explicit Frame(const StreamContext& in, TyxObjectKind kind = TyxObjectKind::Frame);

    Pen* GetPen() override { return &pen; }
    Fill* GetFill() override { return &fill; }

    bool HasVisibleFrame() const;
    void SetStyle(std::uint8_t stored); // as files hold the pen's placement and the gradient's rotation
    Rect GetBoundingRect() const override;
    void Write(const StreamContext& out) const override;
    void ExportTo(ObjectExporter& exporter) const override { exporter.ExportFrame(*this); }

    enum PenPlacement : std::uint8_t { Outside = 1, Centered = 2 };
    static constexpr int shadowOffset = 10000;

    Pen pen;
    Fill fill; // of a gradient, the colour is its start and the hatch colour its end
    Color middleColor = white;
    std::uint8_t middle = 101; // as in Gradient
    std::uint8_t penPlacement = Centered;
    int gradientRotation = 0;
    int cornerRadius = 0;
    int id = 0; // the host's

protected:
    void Paint(WYSIWYG& context) const override;

    // What the pen and the round corners take from a text: at each side, and at two opposite ones together.
    int GetInnerInset() const { return Plus(pen.size ? std::max(pen.size / 2, 1) : 0, GetCornerInset() / 2); }
    int GetOuterInset() const { return Plus(pen.size, GetCornerInset()); }
    int GetCornerInset() const { return MulDiv(cornerRadius, 20, 35); }
    static constexpr int textMargin = 10000; // between the pen and both ends of the lines

    Rect GetOutlineRect() const; // where the middle of the pen runs
    void SelectShadowTools(WYSIWYG& context) const;
    /// The gradient to fill before the outline is drawn, unless the output is to do without one.
    std::optional<DalGradient> GetGradient(const WYSIWYG& context, int leastColorDepth) const;
    void SelectTools(WYSIWYG& context, Point origin, bool hasGradient) const;
};

}
