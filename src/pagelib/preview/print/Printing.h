#pragma once
#include "pagelib/core/DocData.h"

class QWidget;

namespace tyx {

enum class PrintDialog { Print, Setup, None };

/// Lets the user choose, then prints with the document's print options, tells the host as it goes, and leaves the
/// outcome as the last error. Events are handled meanwhile. `owner`, which may be null, is what its dialogs belong to.
/// Nothing happens while `document.printing`.
void PrintDocument(DocData& document, QWidget* owner, PrintDialog dialog);

/// The same choice without a job. TyxError::Cancelled is the user's answer only.
TyxError SetupPrinter(DocData& document, QWidget* owner, PrintDialog dialog);

}
