#pragma once
#include <array>
#include <string>
#include <string_view>

/// Texts are bytes in the code page that belongs to their font's character set. The system's is always 1252.
namespace tyx {

constexpr int defaultCharset = 1, symbolCharset = 2;

/// The character of each byte, 0 where there is none, in an encoding as iconv names it: "CP1253", "ISO-8859-2".
using UnicodeTable = std::array<char16_t, 256>;
UnicodeTable UnicodeTableOf(const char* encoding);

// What has no place on the other side becomes '?'. The bytes of a symbol font are the characters up to U+00FF.
std::string CharsetToUtf8(std::string_view text, int charset);
std::string Utf8ToCharset(std::string_view utf8, int charset);

}
