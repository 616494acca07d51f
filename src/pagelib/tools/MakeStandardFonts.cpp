// Makes the data of StandardFonts.h from the published metrics of the 14 standard fonts and the list of glyph names.
//     MakeStandardFonts FOLDER-OF-AFM-FILES glyphlist.txt OUTPUT.cpp
#include "pagelib/devices/fonts/VfmFile.h"
#include <algorithm>
#include <fstream>
#include <iostream>
#include <map>
#include <set>
#include <sstream>

namespace {

using namespace tyx;

/// What the published files do not say: how lines of these fonts are spaced, and where small characters stand.
struct Spacing {
    const char* fontName;
    int ascent, descent, strikeoutPosition, subscriptYOffset, superscriptYOffset, internalLeading, externalLeading;
};
constexpr Spacing standardFonts[] = {
    {"Courier", 898, 157, 273, 129, 416, 134, 12},
    {"Courier-Bold", 894, 157, 271, 127, 412, 132, 12},
    {"Courier-Oblique", 898, 157, 273, 129, 416, 134, 12},
    {"Courier-BoldOblique", 894, 157, 271, 127, 412, 132, 12},
    {"Helvetica", 949, 207, 299, 149, 477, 115, 14},
    {"Helvetica-Bold", 983, 207, 307, 161, 517, 132, 14},
    {"Helvetica-Oblique", 949, 207, 299, 149, 477, 115, 14},
    {"Helvetica-BoldOblique", 983, 207, 307, 161, 517, 132, 14},
    {"Times-Roman", 899, 217, 288, 146, 434, 108, 13},
    {"Times-Bold", 936, 217, 298, 159, 476, 126, 14},
    {"Times-Italic", 883, 217, 284, 140, 416, 100, 13},
    {"Times-BoldItalic", 922, 217, 294, 154, 459, 119, 13},
    {"Symbol", 1068, 234, 337, 197, 618, 156, 0},
    {"ZapfDingbats", 789, 173, 249, 115, 318, 115, 0},
};

std::vector<std::string> ReadLines(const std::string& path)
{
    std::ifstream file(path);
    if (!file) {
        std::cerr << "Cannot read " << path << '\n';
        std::exit(EXIT_FAILURE);
    }
    std::vector<std::string> lines;
    for (std::string line; std::getline(file, line);) lines.push_back(line.erase(line.find_last_not_of("\r ") + 1));
    return lines;
}

struct GlyphList {
    std::map<std::string, uint16_t> characterOf;
    std::set<std::string> inStandardFonts;
};

// "Acyrillic;0410". Names of several characters are left out.
GlyphList ReadGlyphList(const std::string& path)
{
    GlyphList list;
    for (const std::string& line : ReadLines(path)) {
        const size_t separator = line.find(';');
        if (line.starts_with('#') || separator == std::string::npos || line.size() != separator + 5) continue;
        list.characterOf[line.substr(0, separator)] = std::stoi(line.substr(separator + 1), nullptr, 16);
    }
    return list;
}

// "C 33 ; WX 333 ; N exclam ; B 128 -17 240 672 ;"
VCharacterDetails ReadCharacter(const std::string& line, GlyphList& glyphs)
{
    VCharacterDetails it;
    std::string skip, name;
    std::istringstream(line) >> skip >> it.code >> skip >> skip >> it.width >> skip >> skip >> name >> skip >> skip >>
        it.llx >> it.lly >> it.urx >> it.ury;
    it.a = it.llx;
    it.c = it.width - it.urx;
    it.b = it.width - 2 * (it.a + it.c);
    if (glyphs.characterOf.contains(name)) it.unicode = glyphs.characterOf[name];
    glyphs.inStandardFonts.insert(name);
    return it;
}

FontDescription Describe(std::map<std::string, std::string>& afm, const Spacing& spacing)
{
    FontDescription font;
    font.fontName = afm["FontName"];
    font.fullName = afm["FullName"];
    font.familyName = afm["FamilyName"];
    font.weight = afm["Weight"];
    font.encodingScheme = afm["EncodingScheme"];
    std::istringstream(afm["FontBBox"]) >> font.bbox[0] >> font.bbox[1] >> font.bbox[2] >> font.bbox[3];
    std::istringstream(afm["CapHeight"]) >> font.capHeight;
    font.italicAngle = std::stoi(afm["ItalicAngle"]);
    font.underlinePosition = std::stoi(afm["UnderlinePosition"]);
    font.strikeoutSize = font.underlineThickness = std::stoi(afm["UnderlineThickness"]);
    font.isFixedPitch = afm["IsFixedPitch"] == "true";
    font.bold = font.weight == "Bold";
    font.italic = font.italicAngle != 0;
    font.symbolic = font.encodingScheme == "FontSpecific";

    font.ascent = spacing.ascent;
    font.descent = spacing.descent;
    font.strikeoutPosition = spacing.strikeoutPosition;
    font.subscriptYSize = font.superscriptYSize = 645;
    font.subscriptYOffset = spacing.subscriptYOffset;
    font.superscriptYOffset = spacing.superscriptYOffset;
    font.internalLeading = spacing.internalLeading;
    font.externalLeading = spacing.externalLeading;
    return font;
}

VfmFile ReadAfm(const std::string& folder, const Spacing& spacing, GlyphList& glyphs)
{
    VfmFile file;
    std::map<std::string, std::string> values;
    for (const std::string& line : ReadLines(folder + '/' + spacing.fontName + ".afm")) {
        const size_t blank = line.find(' ');
        if (line.starts_with("C ")) file.characters.push_back(ReadCharacter(line, glyphs));
        else values[line.substr(0, blank)] = line.substr(blank + 1);
    }
    std::ranges::stable_sort(file.characters, {}, &VCharacterDetails::unicode);
    file.description = Describe(values, spacing);
    return file;
}

void WriteMetricFile(std::ostream& out, const VfmFile& file)
{
    const std::string bytes = file.Write();
    out << "{\"" << file.description.fontName << ".vfm\", {\"" << std::oct;
    for (uint8_t byte : bytes) out << '\\' << int(byte);
    out << std::dec << "\", " << bytes.size() << "}},\n";
}

// Of several names the first is taken, unless the standard fonts know the glyph by another: they would not draw it.
void WriteGlyphNames(std::ostream& out, const GlyphList& glyphs)
{
    std::map<uint16_t, std::string> nameOf;
    for (const auto& [name, character] : glyphs.characterOf)
        if (!nameOf.contains(character) || glyphs.inStandardFonts.contains(name)) nameOf[character] = name;
    for (const auto& [character, name] : nameOf) out << '{' << character << ", \"" << name << "\"},\n";
}

}

int main(int count, char* arguments[])
{
    if (count != 4) return EXIT_FAILURE;
    GlyphList glyphs = ReadGlyphList(arguments[2]);
    std::ostringstream out;
    out << "// Converted from files of Adobe: see libtyxp3250.licences.txt.\n"
           "#include \"pagelib/devices/fonts/StandardFonts.h\"\n"
           "namespace tyx {\n"
           "static constexpr BuiltInFile files[] = {\n";
    for (const Spacing& font : standardFonts) WriteMetricFile(out, ReadAfm(arguments[1], font, glyphs));
    out << "};\n"
           "static constexpr GlyphName names[] = {\n";
    WriteGlyphNames(out, glyphs);
    out << "};\n"
           "constinit const std::span<const BuiltInFile> builtInMetricFiles = files;\n"
           "constinit const std::span<const GlyphName> glyphNames = names;\n"
           "}\n";
    return std::ofstream(arguments[3]) << out.str() << std::flush ? EXIT_SUCCESS : EXIT_FAILURE;
}
