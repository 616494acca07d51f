#pragma once
#include "pagelib/core/objects/Frame.h"
#include "pagelib/core/TextFont.h"

namespace tyx {

struct TyxPage;

/// A block of plain text in one font, in a frame. It holds only what fits on its page.
class Text : public Frame {
public:
    Text(const DocData& document, const Rect& requested); // empty, and its free edges stay so until it gets its text
    explicit Text(const StreamContext& in);

    enum class Placed { All = 0, Part = 1, Nothing = 2 }; // as the host is told

    /// Takes off `rest` as much as fits on the document's current page, and draws its free edges up to the text.
    Placed Layout(const DocData& document, std::string_view& rest);
    /// Takes all of it, wherever that ends: for headers and footers, which stand outside the margins.
    void SetText(const DocData& document, std::string_view whole);

    Rect GetTextRect() const; // inside its frame

    void Write(const StreamContext& out) const override;
    void ExportTo(ObjectExporter& exporter) const override { exporter.ExportText(*this); }

    std::string text; // a line feed ends a line
    TextFont font;
    Alignment alignment = Alignment::Left;
    Color textColor = black;
    int charPlacement = 0; // a fixed pitch, or 0

protected:
    void Paint(WYSIWYG& context) const override;

private:
    struct Measured {
        Size size;
        std::size_t length; // of the part that fits
    };

    Measured Measure(std::string_view whole, Size room, int dpi, bool anyHeight) const;
    std::optional<Size> FindRoom(const TyxPage& page) const;
    void Resize(Size measured);
    void CloseFreeEdges();
    void KeepPart(std::string_view part);
};

}
