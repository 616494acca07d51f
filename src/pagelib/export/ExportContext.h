#pragma once
#include "pagelib/core/DocData.h"
#include "pagelib/core/Wysiwyg.h"
#include "pagelib/devices/DalBaseImpl.h"

namespace tyx {

/// The base of a format that describes objects instead of drawing them. It is told of the document, of each page,
/// which is then the current one, and of every object, hidden or not. A context serves for one export.
class CExportContext : public ObjectExporter {
public:
    CExportContext(RfwStream& stream, DocData& document, double scale = 1);

    TyxError ExportPageRange(PageRange range);

protected:
    virtual void BeginDocument() = 0;
    virtual void BeginPage(bool isLast) = 0;
    virtual void EndPage(bool isLast) = 0;
    virtual void EndDocument() = 0;

    bool IsShown(const TyxObject& object) const; // as in a PDF: neither hidden nor beside the paper

    /// What it paints on the paper, transparent around it unless colours are reduced. Empty, and the export fails, without.
    std::string RenderObjectToPng(const TyxObject& object);
    Rect GetRenderedRect(const TyxObject& object) const; // where that picture stands; never without an area

    void WriteLine(std::string_view line);        // and CR LF
    void Fail(TyxError error) { status = error; } // no operation is called after the present one

    RfwStream& stream;
    DocData& document;
    const double scale;
    DalBaseImpl measuringDevice;
    WYSIWYG formatter; // at the scale and at the resolution of exported pictures

private:
    bool GoesOn();

    TyxError status = TyxError::None;
};

}
