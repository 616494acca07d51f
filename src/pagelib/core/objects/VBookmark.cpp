#include "pagelib/core/objects/VBookmark.h"
#include "pagelib/core/DocData.h"

namespace tyx {

VBookmark::VBookmark(const DocData& document, void* parent, std::string_view title)
    : TyxObject(TyxObjectKind::Bookmark, document, document.state.bookmark.area),
      parent(parent),
      title(title),
      settings(document.state.bookmark)
{}

}
