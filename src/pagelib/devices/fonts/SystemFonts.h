#pragma once
#include "pagelib/devices/LogFont.h"
#include <vector>

/// The fonts that are installed, as fontconfig knows them.
namespace tyx {

/// The name under which a font of Windows may be here: "Arial" for "Arial CE", which means its Central European letters.
/// Any other name as it is.
std::string_view StandInFor(std::string_view name);

/// The TrueType files that may stand for a request, the best first.
std::vector<std::string> FindFontFiles(const LogFont& request);

/// The family names and full names of the fonts whose characters are symbols, in Windows-1252.
std::vector<std::string> ListSymbolFonts();

}
