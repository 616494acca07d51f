#include "pagelib/export/TextLines.h"
#include "pagelib/core/LineBreaker.h"
#include "pagelib/devices/fonts/DalFontManager.h"

namespace tyx {

const std::vector<TextLines::Line>& TextLines::Break(const Text& text)
{
    if (!layoutFont || text.font != font) {
        font = text.font;
        layoutFont = DalFontManager::Instance().GetFont(font.ToLogFont(dpi));
    }
    const Rect area = text.GetTextRect();
    const int room = Rescaled(IsSideways(font.rotation) ? area.Height() : area.Width(), dpi, unitsPerInch);
    const LineBreaker breaker(*layoutFont, room, double(text.charPlacement) * dpi / unitsPerInch);

    std::string_view rest = text.text;
    if (rest.find('\n') == rest.npos) // most texts are one line: that is found much sooner
        if (const int width = breaker.WidthOf(rest); width <= room)
            return lines = {{rest, Rescaled(width, unitsPerInch, dpi)}};
    for (lines.clear(); !rest.empty();) {
        const std::string_view line = breaker.TakeLine(rest).text;
        lines.push_back({line, Rescaled(breaker.WidthOf(line), unitsPerInch, dpi)});
    }
    return lines;
}

int TextLines::GetLineHeight() const
{
    const TextMetrics& metrics = layoutFont->GetTextMetrics();
    return Rescaled(Plus(metrics.height, metrics.externalLeading), unitsPerInch, dpi);
}

}
