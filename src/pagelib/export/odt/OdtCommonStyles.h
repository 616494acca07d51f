#pragma once
#include "pagelib/export/odt/OdtValues.h"

namespace tyx {

/// What every document has in its office:styles: the dashes, the defaults, and the styles that all others stand on.
void AddCommonStyles(OdtNode& styles);

}
