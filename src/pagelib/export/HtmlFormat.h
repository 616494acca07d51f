#pragma once
#include "pagelib/core/DocData.h"

namespace tyx {

/// One XHTML file, in which every object has its place on its page. What CSS cannot show becomes a picture. Pictures go
/// into a folder beside the file or, for a stream without a name, into the text itself.
TyxError WriteHtml(DocData& document, RfwStream& target, PageRange range);

}
