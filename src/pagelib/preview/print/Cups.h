#pragma once
#include "pagelib/base/RfwStream.h"
#include "pagelib/preview/print/Printer.h"

/// The machine's print service. One that does not answer is given up after ten seconds, and then has no printers.
namespace tyx {

std::vector<std::string> ListPrinters();
std::optional<Printer> FindPrinter(const std::string& name); // without a name the default one, or else the only one

struct CupsJob {
    std::int64_t start = 0, size = 0; // of its PDF in the spool
    JobOptions options{};
};

/// All of them or, as far as they can be called back, none. The title is UTF-8.
bool SubmitJobs(
    const std::string& printer, const std::string& title, RfwStream& spool, const std::vector<CupsJob>& jobs);

}
