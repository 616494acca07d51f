#pragma once
#include <span>
#include <string_view>

/// Data that the build makes from published files: see tools/MakeStandardFonts.cpp in the library's folder.
namespace tyx {

struct BuiltInFile {
    std::string_view name, bytes;
};
extern const std::span<const BuiltInFile> builtInMetricFiles;

struct GlyphName {
    char16_t character;
    const char* name;
};
extern const std::span<const GlyphName> glyphNames; // one for each character, by ascending character

}
