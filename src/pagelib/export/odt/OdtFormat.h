#pragma once
#include "pagelib/core/DocData.h"

namespace tyx {

/// An OpenDocument text. Each page is one paragraph, to which its objects are anchored as shapes, text boxes and
/// pictures.
TyxError WriteOdt(DocData& document, RfwStream& target, PageRange range);

}
