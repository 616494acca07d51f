#include "pagelib/preview/print/PrintSpool.h"
#include "pagelib/base/ReplacementFile.h"
#include "pagelib/export/PagePainter.h"

namespace tyx {

PrintSpool::PrintSpool(DocData& document, Printer target, bool isForFile)
    : document(document), target(std::move(target)), isForFile(isForFile)
{}

bool PrintSpool::AddPage(const DevMode& mode, const std::function<bool()>& goesOn)
{
    StartSide(mode);
    WYSIWYG context(&document, *pdf, SetupFor(mode));
    const auto [width, height] = mode.GetSheet();
    const auto inDevice = [&](int length) { return MulDiv(length, pdf->GetDpiX(), unitsPerInch); };
    return PaintPage(context, {0, 0, inDevice(width), inDevice(height)}, goesOn);
}

void PrintSpool::AddBlank() { pdf->StartPage(lastMode.GetSheet()); }

void PrintSpool::StartSide(const DevMode& mode)
{
    if (pdf && !isForFile && target.GetOptions(mode) != target.GetOptions(lastMode)) End();
    if (!pdf) {
        jobs.push_back({.start = file->Tell(), .options = target.GetOptions(mode)});
        jobs.back().options["media"] = target.GetMedia(mode);
        pdf.emplace(*file,
            PdfSettings{.flags = PdfSettings::EmbedAllFonts | PdfSettings::SubsetAllFonts,
                .compression = true,
                .title = document.title,
                .clearWhite = true});
    } else if (mode.GetPaper() != lastMode.GetPaper()) {
        jobs.back().options.erase("media"); // each page then asks for its own
    }
    pdf->StartPage(mode.GetSheet());
    lastMode = mode;
}

// Lengths count from the corner of the paper, or in another position mode from that of what the printer can reach.
WYSIWYG::Setup PrintSpool::SetupFor(const DevMode& mode) const
{
    const Point margin = document.settings.printPositionMode ? target.GetMargins(mode).TopLeft() : Point();
    const Point corner = pdf->GetPaperCorner();
    const auto offset = [&](int ofCorner, int ofMargin) {
        return -ofCorner - MulDiv(ofMargin, pdf->GetDpiX(), unitsPerInch);
    };
    return {.printing = true,
        .zoom = document.printScale * mode.scale / 100,
        .printerOffset = {offset(corner.x, margin.x), offset(corner.y, margin.y)},
        .correction = document.settings.printOffset,
        .onPaper = true,
        .inColor = isForFile || mode.PrintsColors()};
}

void PrintSpool::End()
{
    pdf->EndDocument();
    pdf.reset();
    file->Flush();
    jobs.back().size = file->Tell() - jobs.back().start;
}

TyxError PrintSpool::Print(const std::string& title, const JobOptions& forAllJobs)
{
    for (CupsJob& job : jobs) job.options.insert(forAllJobs.begin(), forAllJobs.end());
    return SubmitJobs(target.name, title, *file, jobs) ? TyxError::None : TyxError::Failed;
}

TyxError PrintSpool::SaveAs(const std::string& fileName) { return SaveCopy(*file, fileName); }

}
