#pragma once
#include "pagelib/base/CodePage.h"
#include "pagelib/base/Geometry.h"
#include "pagelib/core/TextFont.h"
#include <ctime>

/// What HTML and OpenDocument write alike.
namespace tyx {

/// As UTF-8, without the control characters for one of which an XML reader refuses the whole file. Not escaped.
std::string MarkupText(std::string_view text, int charset = defaultCharset);
std::string MarkupText(std::string_view text, const TextFont& font); // the signs of Wingdings need not have that font

std::string HexColor(Color color); // "#ff0000" is red
std::tm LocalTime();

}
