#pragma once
#include "pagelib/core/DocData.h"

class QWidget;

namespace tyx {

/// Prints those pages as the document's print settings say, each on the paper that suits it, and tells the host of
/// the start and of each page. The settings must have a target.
TyxError RunPrintJob(DocData& document, const std::vector<int>& pages, QWidget* owner);

}
