#pragma once
#include "pagelib/base/RfwFileStream.h"
#include "pagelib/core/DocData.h"
#include "pagelib/core/Wysiwyg.h"
#include "pagelib/devices/pdf/DalPDFDocument.h"
#include "pagelib/preview/print/Cups.h"

namespace tyx {

/// The sides of a print job, painted in private as PDF: nothing reaches a printer or a file before all are there.
/// A side that a printer must treat otherwise than the one before, from another bin, begins a further job.
class PrintSpool {
public:
    PrintSpool(DocData& document, Printer target, bool isForFile);

    /// The document's current page. `goesOn` is asked after each object; false when it said no.
    bool AddPage(const DevMode& mode, const std::function<bool()>& goesOn);
    void AddBlank();
    TyxError GetError() const { return file->IsGood() ? TyxError::None : TyxError::WriteFailed; }
    void End(); // pictures are written only now

    TyxError Print(const std::string& title, const JobOptions& forAllJobs);
    TyxError SaveAs(const std::string& fileName);

private:
    void StartSide(const DevMode& mode);
    WYSIWYG::Setup SetupFor(const DevMode& mode) const;

    DocData& document;
    const Printer target;
    const bool isForFile;
    const std::unique_ptr<RfwFileStream> file = RfwFileStream::Temporary();
    std::vector<CupsJob> jobs;
    std::optional<DalPDFDocument> pdf; // of the last of them
    DevMode lastMode;
};

}
