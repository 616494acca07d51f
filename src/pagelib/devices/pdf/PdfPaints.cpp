#include "pagelib/devices/pdf/PdfPaints.h"

namespace tyx {

namespace {

class DalPDFPatternResource : public DalPDFNamedResource {
public:
    DalPDFPatternResource(std::string name, HatchStyle style)
        : DalPDFNamedResource(Kind::Pattern, std::move(name)), style(style)
    {}

    void Write(PdfObjectText& out) const override
    {
        const PdfText::Fixed scale{6 * pointsPerPdfUnit, 4};
        // A cell runs a little into its neighbours: a screen would show gaps between cells that only meet.
        const std::string packed = out.Pack("q 1 i -2 -2 36 36 re W n 2 J 0 j 2 w 10 M []0 d " + Lines() + "S Q\n");
        out << "<<\n/Type /Pattern\n/PatternType 1\n/Matrix [" << scale << " 0 0 " << scale << " 1 1]\n"
            << "/PaintType 2\n/TilingType 1\n/BBox [-2 -2 34 34]\n/XStep 32\n/YStep 32\n/Resources <<>>\n"
            << out.Filters() << out.Length(packed);
        out.EndWithStream(packed);
    }

private:
    std::string Lines() const
    {
        const std::string horizontal = "0 16 m 32 16 l ", vertical = "16 0 m 16 32 l ";
        const std::string forward = "0 0 m 32 -32 l 0 32 m 32 0 l 32 32 m 64 0 l ";
        const std::string backward = "0 0 m 32 32 l 0 -32 m 32 0 l 0 32 m 32 64 l ";
        return std::array{
            horizontal, vertical, forward, backward, horizontal + vertical, forward + backward}[int(style)];
    }

    HatchStyle style;
};

class DalPDFPatternColorSpace : public DalPDFNamedResource {
public:
    DalPDFPatternColorSpace() : DalPDFNamedResource(Kind::ColorSpace, "Cs1") {}
    void Write(PdfObjectText& out) const override { out << "[/Pattern /DeviceRGB]\n"; }
};

// The axis of a shading runs downwards, to the right, or from the centre.
bool RunsAgainstAxis(const PdfShading& shading)
{
    return shading.radial || shading.angle == 900 || shading.angle == 1800;
}

}

void PdfHatches::Select(HatchStyle style, Color color, PdfText& content)
{
    style = std::min(style, HatchStyle::DiagonalCross);
    DalPDFNamedResource*& pattern = patterns[int(style)];
    if (!pattern) pattern = &file.Add<DalPDFPatternResource>(file.NewName("P"), style);
    if (!colorSpace) colorSpace = &file.Add<DalPDFPatternColorSpace>();
    file.UseOnPage(*pattern);
    file.UseOnPage(*colorSpace);
    content << '/' << colorSpace->name << " cs\n" << PdfText::Components{color} << " /" << pattern->name << " scn\n";
}

void DalPDFShadingFunction::Write(PdfObjectText& out) const
{
    out << "<<\n/FunctionType 2\n/Domain [0 1]\n/C0 [" << PdfText::Components{c0} << "]\n/C1 ["
        << PdfText::Components{c1} << "]\n/N 1\n>>\n";
}

DalPDFShadingResource::DalPDFShadingResource(std::string name, const PdfShading& shading)
    : DalPDFNamedResource(Kind::Shading, std::move(name)),
      shading(shading),
      function(
          RunsAgainstAxis(shading) ? shading.to : shading.from, RunsAgainstAxis(shading) ? shading.from : shading.to)
{}

void DalPDFShadingResource::Write(PdfObjectText& out) const
{
    const Rect &rect = shading.rect, extent = rect.Normalized();
    const Point centre = rect.Centre();
    out << "<<\n/ShadingType " << (shading.radial ? 3 : 2) << "\n/ColorSpace /DeviceRGB\n/Coords [";
    if (shading.radial) out << centre << " 0.0 " << centre << ' ' << std::max(extent.Width(), extent.Height()) / 2;
    else if (shading.angle == 900 || shading.angle == 2700)
        out << Point{rect.left, centre.y} << ' ' << Point{rect.right, centre.y};
    else out << Point{centre.x, rect.top} << ' ' << Point{centre.x, rect.bottom};
    out << "]\n/Function " << function << "\n/Extend [true true]\n>>\n";
}

}
