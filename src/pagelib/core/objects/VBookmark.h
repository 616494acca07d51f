#pragma once
#include "pagelib/core/objects/TyxObject.h"

namespace tyx {

/// An entry of a PDF's outline that points at its rectangle. Nothing else shows it, and no file stores it.
class VBookmark : public TyxObject {
public:
    VBookmark(const DocData& document, void* parent, std::string_view title);

    bool IsStreamable() const override { return false; }

    void* const parent; // its handle, which stays harmless when the parent's page is removed
    const std::string title;
    const BookmarkSettings settings;

private:
    void Paint(WYSIWYG&) const override {}
};

}
