#pragma once
#include "pagelib/preview/print/PrintSettings.h"

/// The file that keeps a printer and its mode for another day.
namespace tyx {

TyxError WritePrinterSetup(PrintSettings& settings, const std::string& fileName);
TyxError ReadPrinterSetup(PrintSettings& settings, const std::string& fileName); // which a failure leaves as they are

}
