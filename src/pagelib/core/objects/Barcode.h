#pragma once
#include "pagelib/core/objects/Frame.h"
#include "pagelib/core/TextFont.h"

namespace tyx {

/// A linear barcode with its readable text, in a frame. A code that cannot be drawn leaves the frame empty.
class Barcode : public Frame {
public:
    /// `requested` is the rectangle before the document's rotation turns it about its top left corner.
    Barcode(const DocData& document, const Rect& requested, int type, std::string_view code, std::string_view addOn);
    explicit Barcode(const StreamContext& in);

    void Write(const StreamContext& out) const override;
    void ExportTo(ObjectExporter& exporter) const override { exporter.ExportBarcode(*this); }

    std::uint16_t type = 0; // as hosts number them
    std::string code, addOn;
    Color color = black;
    TextFont font; // its rotation is that of the bars too; of size 0, it is an eighth of their height
    BarcodeSettings settings;

protected:
    void Paint(WYSIWYG& context) const override;

private:
    std::string GetEncodedText() const;
    void SelectFont(WYSIWYG& context, int angle, int height) const;
};

}
