#pragma once
#include "pagelib/base/CodePage.h"

/// Which glyph a byte of a character set stands for.
namespace tyx {

constexpr int ansiCharset = 0;

/// The default set is the system's, which is always Windows-1252.
constexpr uint8_t ResolveCharset(uint8_t charset) { return charset == defaultCharset ? ansiCharset : charset; }

/// The character whose glyph is drawn for a byte, 0 when the set has none. Symbols begin at U+F000, and a set without
/// a table is Windows-1252. The no-break space and the soft hyphen are the plain ones, as readers of PDF show them.
char16_t GlyphCharacter(uint8_t code, uint8_t charset);
uint8_t CodeOf(char16_t character, uint8_t charset); // 0 when the set does not have it

std::string_view GlyphNameForUnicode(char16_t character); // ".notdef" when it has none

}
