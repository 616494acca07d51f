#include "pagelib/devices/fonts/DalBinaryFont.h"

namespace tyx {

const DalBinaryFont::Widths& DalBinaryFont::GetWidths(uint8_t charset) const
{
    const std::lock_guard lock(mutex);
    const auto known = widthsByCharset.find(charset);
    return known != widthsByCharset.end() ? known->second : widthsByCharset[charset] = MeasureCharacters(charset);
}

}
