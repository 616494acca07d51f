#include "pagelib/core/DrawingState.h"
#include "pagelib/devices/fonts/DalFontManager.h"
#include <utility>

namespace tyx {

void DrawingState::SetFontName(std::string_view name)
{
    fontName = name;
    const bool isSymbolFont = DalFontManager::Instance().IsSymbolFont(fontName);
    if (isSymbolFont && charset != symbolCharset) charsetBeforeSymbols = std::exchange(charset, symbolCharset);
    if (!isSymbolFont && charset == symbolCharset) charset = charsetBeforeSymbols;
}

void DrawingState::SetAlignment(Alignment value)
{
    alignment = value;
    paragraph.alignment = value == Alignment::Right       ? RtfCode::AlignRight
                          : value == Alignment::Center    ? RtfCode::Centre
                          : value == Alignment::Justified ? RtfCode::Justify
                                                          : RtfCode::AlignLeft;
}

}
