#pragma once
#include "pagelib/core/objects/TyxObject.h"
#include <memory>
#include <vector>

/// The objects of a page as a native file holds them: their records, then two zero bytes.
namespace tyx {

std::vector<std::unique_ptr<TyxObject>> ReadObjects(const StreamContext& in); // until the end, or an unknown kind
void WriteObjects(const std::vector<std::unique_ptr<TyxObject>>& objects, const StreamContext& out);

}
