#include "pagelib/devices/fonts/DalFont.h"
#include "pagelib/base/Geometry.h"
#include "pagelib/devices/fonts/Charsets.h"

namespace tyx {
namespace {

int EmHeightOf(int height, const FontDescription& font)
{
    return height <= 0 ? Minus(0, height) : Minus(height, MulDiv(font.internalLeading, height, font.unitsPerEm));
}

}

DalFont::DalFont(std::shared_ptr<const DalBinaryFont> fontProgram, const LogFont& request)
    : program(std::move(fontProgram)),
      request(request),
      charset(program->GetDescription().symbolic ? symbolCharset : ResolveCharset(request.faceName, request.charset)),
      widths(program->GetWidths(charset)),
      emHeight(EmHeightOf(request.height, program->GetDescription()))
{
    const FontDescription& font = program->GetDescription();
    metrics = {.height = Plus(Scale(font.ascent), Scale(font.descent)),
        .ascent = Scale(font.ascent),
        .descent = Scale(font.descent),
        .internalLeading = Scale(font.internalLeading),
        .externalLeading = Scale(font.externalLeading),
        .italic = font.italic,
        .fixedPitch = font.isFixedPitch,
        .trueType = program->GetKind() == DalBinaryFont::Kind::TrueType};
    details = {.underlinePosition = Scale(font.underlinePosition),
        .underlineThickness = Scale(font.underlineThickness),
        .strikeoutPosition = Scale(font.strikeoutPosition),
        .strikeoutSize = Scale(font.strikeoutSize),
        .subscriptYOffset = Scale(font.subscriptYOffset),
        .subscriptYSize = Scale(font.subscriptYSize),
        .superscriptYOffset = Scale(font.superscriptYOffset),
        .superscriptYSize = Scale(font.superscriptYSize)};
}

int DalFont::GetTopOffset() const
{
    const int64_t leading = metrics.internalLeading;
    return Saturated(leading + metrics.externalLeading + Truncated(0.8 * leading) - metrics.height);
}

int64_t DalFont::GetDesignWidth(std::string_view text) const
{
    int64_t width = 0;
    for (uint8_t code : text) width += widths.advance[code];
    return width;
}

AbcWidths DalFont::GetCharABCWidths(char character) const
{
    const AbcWidths& abc = widths.abc[uint8_t(character)];
    return {Scale(abc.a), Scale(abc.b), Scale(abc.c)};
}

int DalFont::Scale(int64_t designUnits) const
{
    return MulDiv(Saturated(designUnits), emHeight, program->GetDescription().unitsPerEm);
}

}
