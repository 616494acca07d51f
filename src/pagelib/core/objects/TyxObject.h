#pragma once
#include "pagelib/core/objects/ObjectExporter.h"
#include "pagelib/core/StreamContext.h"
#include "pagelib/core/TyxBase.h"

namespace tyx {

class WYSIWYG;

/// The first byte of an object's record.
enum class TyxObjectKind : std::uint8_t {
    PageBreak = 0,
    FileDictionaryObject = 2,
    Line = 17,
    PolyLine = 18,
    Frame = 19,
    Text = 20,
    Picture = 21,
    Barcode = 22,
    Ellipse = 23,
    Pie = 24,
    Polygon = 25,
    RichText = 26,
    Chart = 27,
    Udo = 28,
    Bookmark = 37,
    DataMatrix = 38,
    MaxiCode = 39,
    PDF417 = 40,
    Aztec = 41,
};

/// Something on a page. A kind of object is made from its document's drawing state or from its record, paints itself
/// and writes its record. A new kind joins with its number above, a row in ObjectStream.cpp and an operation of
/// ObjectExporter.
class TyxObject : public TyxBase {
public:
    std::uint32_t& GetFlags() override { return flags; }

    virtual Rect GetBoundingRect() const { return rect; } // all that it paints
    bool IsVisible(const WYSIWYG& context) const;

    /// False when it lies outside the clip, which is in the document's coordinates and may be null.
    bool Draw(WYSIWYG& context, const Rect* clip = nullptr) const;
    void DrawSelectionFrame(WYSIWYG& context) const; // its outline and both diagonals
    virtual void ReleaseDeviceBitmap() const {}      // what it kept to be shown again quickly

    virtual bool IsStreamable() const { return !(flags & NotStreamable); }
    virtual void Write(const StreamContext& out) const; // each kind writes its base first
    virtual void ExportTo(ObjectExporter& exporter) const { exporter.ExportObject(*this); }

    const TyxObjectKind kind;
    Rect rect;
    std::uint32_t flags = 0; // of ObjectFlag

protected:
    TyxObject(TyxObjectKind kind, const DocData& document, const Rect& requested); // with position codes
    TyxObject(TyxObjectKind kind, const StreamContext& in);                        // behind the kind's byte

    virtual void Paint(WYSIWYG& context) const = 0;
};

}
