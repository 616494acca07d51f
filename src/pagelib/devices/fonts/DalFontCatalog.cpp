#include "pagelib/devices/fonts/DalFontCatalog.h"
#include "pagelib/base/Ascii.h"

namespace tyx {

std::span<const DalFontCatalogEntry> DalFontCatalog::GetEntries()
{
    static constexpr DalFontCatalogEntry entries[] = {
        {"Courier", false, false, "Courier.vfm"},
        {"Courier", true, false, "Courier-Bold.vfm"},
        {"Courier", false, true, "Courier-Oblique.vfm"},
        {"Courier", true, true, "Courier-BoldOblique.vfm"},
        {"Helvetica", false, false, "Helvetica.vfm"},
        {"Helvetica", true, false, "Helvetica-Bold.vfm"},
        {"Helvetica", false, true, "Helvetica-Oblique.vfm"},
        {"Helvetica", true, true, "Helvetica-BoldOblique.vfm"},
        {"Times", false, false, "Times-Roman.vfm"},
        {"Times", true, false, "Times-Bold.vfm"},
        {"Times", false, true, "Times-Italic.vfm"},
        {"Times", true, true, "Times-BoldItalic.vfm"},
        {"Symbol", false, false, "Symbol.vfm", true},
        {"ZapfDingbats", false, false, "ZapfDingbats.vfm", true},
    };
    return entries;
}

const DalFontCatalogEntry* DalFontCatalog::Find(std::string_view name, bool bold, bool italic)
{
    for (const DalFontCatalogEntry& entry : GetEntries())
        if (entry.bold == bold && entry.italic == italic && EqualIgnoringCase(entry.name, name)) return &entry;
    return nullptr;
}

}
