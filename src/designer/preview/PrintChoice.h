#pragma once
#include "report/output/Printing.h"
#include <optional>
class QWidget;

/// Before a dialog about printers, which would wait for ever on a server that hangs: tells that, and answers false.
bool CheckPrintServer(QWidget* parent);

/// Where a document is to be printed: on the printer that the user has chosen, or as the print dialog is answered. None
/// when that is cancelled, or when there is no printer at all, which is told.
std::optional<PrintJob> ChoosePrintJob(const ReportDocument& document, bool withDialog, QWidget* parent);
