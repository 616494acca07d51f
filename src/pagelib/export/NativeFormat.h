#pragma once
#include "pagelib/core/DocData.h"

/// Pages to and from the library's own files.
namespace tyx {

TyxError WriteNative(DocData& document, RfwStream& target, PageRange range);  // a new document, from position 0
TyxError AppendNative(DocData& document, RfwStream& target, PageRange range); // to the document that it holds

/// The pages go behind the document's last one, with its header and footer, and it takes the file's settings.
TyxError ReadNative(DocData& document, RfwStream& source, PageRange range);

}
