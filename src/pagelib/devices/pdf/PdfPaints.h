#pragma once
#include "pagelib/devices/DalTools.h"
#include "pagelib/devices/pdf/PdfFile.h"
#include <array>

/// What fills a shape with more than one colour: hatches and gradients.
namespace tyx {

constexpr int pdfDpi = 2540;
constexpr double pointsPerPdfUnit = 72.0 / pdfDpi;

/// The hatch patterns of a file. They have no colour of their own, so that there is one for each style.
class PdfHatches {
public:
    explicit PdfHatches(PdfFile& file) : file(file) {}
    void Select(HatchStyle style, Color color, PdfText& content); // as the fill of the current page

private:
    PdfFile& file;
    std::array<DalPDFNamedResource*, 6> patterns{};
    DalPDFNamedResource* colorSpace = nullptr;
};

struct PdfShading {
    Rect rect; // in the page's coordinates
    Color from, to;
    int angle = 0;
    bool radial = false; // from the rim to the centre
};

class DalPDFShadingFunction : public DalPDFObject {
public:
    DalPDFShadingFunction(Color c0, Color c1) : c0(c0), c1(c1) {}
    void Write(PdfObjectText& out) const override;

private:
    Color c0, c1;
};

class DalPDFShadingResource : public DalPDFNamedResource {
public:
    DalPDFShadingResource(std::string name, const PdfShading& shading);
    void Write(PdfObjectText& out) const override;
    std::vector<DalPDFObject*> GetDependents() override { return {&function}; }

private:
    PdfShading shading;
    DalPDFShadingFunction function;
};

}
