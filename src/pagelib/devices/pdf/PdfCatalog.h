#pragma once
#include "pagelib/devices/pdf/DalPDFPage.h"
#include "pagelib/devices/pdf/PdfOutline.h"
#include "pagelib/devices/pdf/PdfSettings.h"

namespace tyx {

/// The root of a PDF, from which its pages and its outline are reached.
class DalPDFCatalog : public DalPDFObject {
public:
    void Write(PdfObjectText& out) const override;

    DalPDFPageTree pageTree;
    DalPDFOutlineDictionary outlines;
};

/// Who made the document, and when.
class DalPDFInfoDictionary : public DalPDFObject {
public:
    explicit DalPDFInfoDictionary(const PdfSettings& settings) : settings(settings) {}
    void Write(PdfObjectText& out) const override;

private:
    const PdfSettings& settings;
};

}
