#pragma once
#include "pagelib/preview/print/PrintPlan.h"
#include "pagelib/preview/print/PrintSettings.h"
#include <QPageRanges>

class QWidget;

/// Each answers Cancelled when the user did, and Failed where no window can be shown. What the user confirms goes into
/// the document's print settings.
namespace tyx {

/// What the print dialog offers beyond a range. It holds for one job.
struct PageChoice {
    QPageRanges only; // empty for all
    Parity parity = Parity::All;
    bool lastFirst = false;
};

TyxError ShowPrintDialog(DocData& document, QWidget* owner, PageChoice& choice);
TyxError ShowSetupDialog(DocData& document, QWidget* owner); // paper, orientation and bin
TyxError AskForFileName(const DocData& document, QWidget* owner, std::string& fileName);

}
