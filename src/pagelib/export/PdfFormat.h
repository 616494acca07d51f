#pragma once
#include "pagelib/core/DocData.h"

namespace tyx {

/// Lets the objects draw themselves, as they would for a printer, on the device that writes PDF.
TyxError WritePdf(DocData& document, RfwStream& target, PageRange range);

}
