#pragma once
#include <span>
#include <string_view>

namespace tyx {

struct DalFontCatalogEntry {
    std::string_view name; // the family
    bool bold, italic;
    std::string_view fileName; // for DalAFMFont::Load
    bool symbolic = false;
};

/// The 14 standard fonts, which every reader of PDF has.
struct DalFontCatalog {
    static std::span<const DalFontCatalogEntry> GetEntries(); // the first is the font of last resort
    static const DalFontCatalogEntry* Find(std::string_view name, bool bold, bool italic); // in any letter case
};

}
