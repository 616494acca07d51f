#pragma once
#include "pagelib/core/DocData.h"

/// Pages to and from the library's XML format: TYX holds DOC, DOC its FileDictionary and the pages, and a page its
/// objects in one group for each kind.
namespace tyx {

TyxError WriteXml(DocData& document, RfwStream& target, PageRange range);

/// The pages go behind the document's last one, and it takes the file's unit and settings. A file that is refused
/// leaves it as it was; a picture or a rich text that cannot be read only leaves its error.
TyxError ReadXmlPageRange(DocData& document, RfwStream& source, PageRange range);

}
