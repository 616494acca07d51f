#pragma once
#include <optional>
#include <set>
#include <string>
#include <string_view>

namespace tyx {

/// A complete TrueType file that holds only the glyphs of the characters used, in their order, and those that they are
/// composed of. Its names begin with a tag such as "KWQZAB+". None when the source cannot be read.
std::optional<std::string> SubsetTrueTypeFont(std::string_view source, std::set<char16_t> used);

}
