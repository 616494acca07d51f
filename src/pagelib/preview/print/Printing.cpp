#include "pagelib/preview/print/Printing.h"

namespace tyx {

void PrintDocument(DocData& document, QWidget*, PrintDialog) { document.lastError = TyxError::Failed; }

}
