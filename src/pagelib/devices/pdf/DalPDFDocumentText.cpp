#include "pagelib/devices/pdf/DalPDFDocument.h"
#include <cmath>
#include <numbers>
#include <numeric>

namespace tyx {

namespace {

int64_t StartOffset(int64_t width, TextAlign::Horizontal align)
{
    return align == TextAlign::Center ? -width / 2 : align == TextAlign::Right ? -width : 0;
}

}

/// Where a text stands on the page.
struct DalPDFDocument::TextRun {
    Point origin; // the start of its baseline
    int angle;
    int64_t width;

    bool IsSlanted() const { return angle % 900 != 0; }

    Point At(int64_t along, int64_t above) const
    {
        switch (angle) {
        case 900: return {Minus(origin.x, above), Plus(origin.y, along)};
        case 1800: return {Minus(origin.x, along), Minus(origin.y, above)};
        case 2700: return {Plus(origin.x, above), Minus(origin.y, along)};
        default: return {Plus(origin.x, along), Plus(origin.y, above)};
        }
    }
};

Dal::FontPtr DalPDFDocument::CreateFont(const LogFont& request) { return Dal::CreateFont(fonts.Substituted(request)); }

void DalPDFDocument::UseFont()
{
    DalPDFFontResource& resource = fonts.ResourceOf(*state.font);
    const int size = state.font->GetEmHeight();
    if (written.font == &resource && written.fontSize == size) return;
    file.UseOnPage(resource);
    content << '/' << resource.name << ' ' << size << " Tf\n";
    written.font = &resource;
    written.fontSize = size;
}

void DalPDFDocument::ExtTextOut(Point point, std::string_view text, std::span<const int> advances)
{
    if (!state.font || text.empty()) return;
    const DalFont& font = *state.font;
    const bool isSpaced = advances.size() == text.size();
    TextRun run{ToPdf(point),
        (font.GetRequest().escapement % 3600 + 3600) % 3600,
        isSpaced ? std::accumulate(advances.begin(), advances.end(), int64_t(0)) : font.GetTextExtent(text)};
    if (!run.IsSlanted())
        run.origin = run.At(StartOffset(run.width, state.textAlign.horizontal),
            state.textAlign.vertical == TextAlign::Top ? font.GetTopOffset() : 0);

    UseFont();
    written.font->MarkUsed(text);
    if (state.bkMode == BkMode::Opaque) WriteTextBackground(run, text.back());
    UseFillColor(state.textColor);
    content.Line("BT");
    WriteTextPosition(run);
    if (isSpaced) WriteSpacedText(text, advances);
    else content.Line(PdfText::Literal{text}, "Tj");
    content.Line("ET");

    const DalFont::Details& details = font.GetDetails();
    if (font.GetRequest().underline) WriteTextLine(run, details.underlinePosition, details.underlineThickness);
    if (font.GetRequest().strikeOut) WriteTextLine(run, details.strikeoutPosition, details.strikeoutSize);
}

void DalPDFDocument::WriteTextBackground(const TextRun& run, char last)
{
    const TextMetrics& metrics = state.font->GetTextMetrics();
    const int64_t overhang =
        metrics.italic && last != ' ' ? std::abs(int64_t(state.font->GetCharABCWidths(last).c)) : 0;
    const int64_t below = metrics.descent;
    const Point from = run.At(0, -below), to = run.At(run.width + overhang, metrics.height - below);
    Isolated([&] {
        content.Line(PdfText::Components{state.bkColor}, "rg\n1 i");
        WriteRectangle({from.x, from.y, to.x, to.y});
        content.Line('f');
    });
}

void DalPDFDocument::WriteTextPosition(const TextRun& run)
{
    if (run.angle == 0) return content.Line(run.origin, "Td");
    const double radians = run.angle * std::numbers::pi / 1800;
    const PdfText::Fixed cos{std::cos(radians), 4}, sin{std::sin(radians), 4};
    content.Line(cos, sin, PdfText::Fixed{-sin.value, 4}, cos, run.origin, "Tm");
}

void DalPDFDocument::WriteSpacedText(std::string_view text, std::span<const int> advances)
{
    const DalFont& font = *state.font;
    size_t start = 0;
    content << '[';
    for (size_t i = 0; i < text.size(); ++i) {
        const int64_t extra = int64_t(advances[i]) - font.GetCharWidth(text[i]);
        if (extra == 0) continue;
        content << PdfText::Literal{text.substr(start, i + 1 - start)};
        content << Saturated(extra * -1000 / std::max(font.GetEmHeight(), 1));
        start = i + 1;
    }
    if (start < text.size()) content << PdfText::Literal{text.substr(start)};
    content << "] TJ\n";
}

void DalPDFDocument::WriteTextLine(const TextRun& run, int position, int thickness)
{
    if (run.IsSlanted()) return;
    const int64_t above = int64_t(position) - thickness / 2;
    Isolated([&] {
        content.Line(std::max(thickness, 0), "w\n[] 0 d\n0 j 0 J");
        content.Line(PdfText::Components{state.textColor}, "RG");
        content.Line(run.At(0, above), 'm');
        content.Line(run.At(run.width, above), "l\nS");
    });
}

}
