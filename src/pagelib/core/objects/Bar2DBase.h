#pragma once
#include "pagelib/barcode/symbols/Barcode2D.h"
#include "pagelib/base/TyxError.h"
#include "pagelib/core/objects/Frame.h"

namespace tyx {

/// A two-dimensional symbol in a frame. One that could not be made, or does not fit, shows as a crossed frame.
class Bar2DBase : public Frame {
public:
    /// Makes the symbol from the data and the settings: call it for a new object, and after changing either.
    /// One that was read from its record has its symbol.
    TyxError Encode();

    /// With the frame; see CBarcode::Measure. Where there is no such size, that is the limit and the error is set.
    Size GetSize(DocData& document, Size limit, int module) const;

    void Write(const StreamContext& out) const override;

    int alignment = 0; // see CBarcode::Draw
    std::string data;

protected:
    Bar2DBase(TyxObjectKind kind, const DocData& document, const Rect& requested, std::string_view data);
    Bar2DBase(TyxObjectKind kind, const StreamContext& in);

    virtual CreatedBarcode CreateSymbol() const = 0;
    void Paint(WYSIWYG& context) const override;

private:
    std::int64_t GetInset() const { return (std::int64_t(pen.size) + 1) / 2; }
    bool DrawSymbol(WYSIWYG& context, const Rect& area) const;
    bool DrawStretched(WYSIWYG& context, const Rect& area) const;

    std::unique_ptr<const CBarcode> symbol;
};

}
