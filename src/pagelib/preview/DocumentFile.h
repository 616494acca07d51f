#pragma once
#include "pagelib/base/TyxError.h"
#include <string>

/// What the preview's Open and Save do once they have a name.
namespace tyx {

class DocData;

/// The file's pages and settings take the place of the document's; it lives in a native file from then on.
/// After a failure it is as it was.
TyxError OpenInPlace(DocData& document, const std::string& path);

/// Replaces the file, also a native one, unless the document lives in it.
TyxError SaveAs(DocData& document, const std::string& path);

}
