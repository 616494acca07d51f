#pragma once
#include "pagelib/base/Ascii.h"
#include "pagelib/base/CodePage.h"

/// Which glyph a byte of a character set stands for.
namespace tyx {

constexpr int ansiCharset = 0;
constexpr int wingdingsCharset = 3; // the library's own: the signs of Wingdings, out of another font

/// The set in which a text in this face is written. The default set is the system's, which is always Windows-1252.
constexpr uint8_t ResolveCharset(std::string_view faceName, uint8_t charset)
{
    if (EqualIgnoringCase(faceName, "Wingdings")) return wingdingsCharset;
    return charset == defaultCharset || charset == wingdingsCharset ? ansiCharset : charset;
}

/// The character whose glyph is drawn for a byte, 0 when the set has none. Symbols begin at U+F000, and a set without
/// a table is Windows-1252. The no-break space and the soft hyphen are the plain ones, as readers of PDF show them.
char16_t GlyphCharacter(uint8_t code, uint8_t charset);
char16_t ForeignLetterOf(uint8_t charset);           // one that no Latin font has, 0 when there is none
uint8_t CodeOf(char16_t character, uint8_t charset); // 0 when the set does not have it

std::string GlyphNameForUnicode(char16_t character); // ".notdef" for a control character or none

}
