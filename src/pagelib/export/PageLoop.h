#pragma once
#include "pagelib/core/DocData.h"

namespace tyx {

/// Makes each page of the range current in turn and hands it over, until the first error, which is the answer.
/// Afterwards the page that was current is so again.
TyxError ForEachPage(
    DocData& document, PageRange range, const std::function<TyxError(const TyxPage&, bool isLast)>& use);

}
