#include "pagelib/core/TextFont.h"
#include "pagelib/base/Geometry.h"

namespace tyx {

LogFont TextFont::ToLogFont(double dpi) const
{
    return {.faceName = name,
        .height = Truncated(-size * dpi / 72),
        .escapement = rotation ? 3600 - rotation : 0,
        .weight = attributes & Bold ? LogFont::boldWeight : 0,
        .italic = bool(attributes & Italic),
        .underline = bool(attributes & Underline),
        .strikeOut = bool(attributes & StrikeOut),
        .charset = charset};
}

}
