#include "pagelib/core/richtext/RtfFormats.h"
#include "pagelib/core/NamedColors.h"

namespace tyx {

void RtfParaFormat::AddTab(int position)
{
    constexpr std::size_t most = 256;
    const auto place = std::ranges::lower_bound(tabs, position);
    if ((place == tabs.end() || *place != position) && tabs.size() < most) tabs.insert(place, position);
}

RtfTables RtfTables::OfNewDocument()
{
    RtfTables tables{{{1, {"Arial"}}, {2, {"Times New Roman"}}}, {}};
    for (int number = 1; const NamedColor& named : namedColors) tables.colors[number++] = named.color;
    return tables;
}

}
