#include "pagelib/preview/print/Printing.h"
#include "pagelib/preview/print/PrintDialogs.h"
#include "pagelib/preview/print/PrintEvent.h"
#include "pagelib/preview/print/PrintJob.h"
#include <QPointer>
#include <QWidget>

namespace tyx {

namespace {

/// Prepares the printer for the first page; false when the host then says no.
bool QueryPrint(DocData& document, PrintSettings& settings)
{
    TyxLayout& layout = document.layout;
    const int before = layout.GetPageNumber();
    settings.HasPrinter();
    if (layout.GotoPage(settings.GetRange(layout.GetPageCount()).from)) {
        const TyxPage& page = layout.GetPage();
        if (!settings.orientationForced)
            settings.mode.orientation = page.landscape ? DevMode::landscape : DevMode::portrait;
        settings.AdaptPaper(page);
    }
    layout.GotoPage(before);
    return Send(document, PrintEvent::Query) != 1 && !document.closing;
}

TyxError Choose(DocData& document, const QPointer<QWidget>& owner, PrintDialog dialog, PageChoice& choice)
{
    PrintSettings& settings = PrintSettings::Of(document);
    if (!QueryPrint(document, settings)) return TyxError::Failed;
    TyxError error = TyxError::None;
    if (dialog == PrintDialog::Print) error = ShowPrintDialog(document, owner, choice);
    if (dialog == PrintDialog::Setup) error = ShowSetupDialog(document, owner);
    if (document.closing) return TyxError::Failed;
    if (error == TyxError::None && !settings.HasTarget()) error = TyxError::Failed;
    if (error == TyxError::None && !settings.toFile) // the paper may have been one that only a file takes
        settings.mode = settings.printer->Merge(settings.mode, settings.printer->defaults);
    if (error == TyxError::None) Send(document, PrintEvent::Ready); // a posted one would arrive after the pages
    else Post(document, PrintEvent::SetupFailed);
    return error;
}

std::vector<int> PagesToPrint(DocData& document, const PageChoice& choice)
{
    const PrintSettings& settings = PrintSettings::Of(document);
    const Parity byOptions = settings.options & PrintSettings::EvenPages  ? Parity::Even
                             : settings.options & PrintSettings::OddPages ? Parity::Odd
                                                                          : Parity::All;
    std::vector<int> pages = PagesOf(
        settings.GetRange(document.layout.GetPageCount()), choice.parity == Parity::All ? byOptions : choice.parity);
    if (!choice.only.isEmpty()) std::erase_if(pages, [&](int page) { return !choice.only.contains(page); });
    if (choice.lastFirst) std::ranges::reverse(pages);
    return pages;
}

/// A document cannot be closed meanwhile.
class Busy {
public:
    explicit Busy(DocData& document) : document(document) { document.printing = true; }
    Busy(const Busy&) = delete;
    ~Busy() { document.printing = false; }

private:
    DocData& document;
};

}

void PrintDocument(DocData& document, QWidget* owner, PrintDialog dialog)
{
    if (document.printing) return;
    const auto alive = document.shared_from_this();
    const QPointer<QWidget> livingOwner = owner;
    std::optional<Busy> busy(document);
    PageChoice choice;
    if ((document.lastError = Choose(document, livingOwner, dialog, choice)) != TyxError::None) return;

    const TyxError error = RunPrintJob(document, PagesToPrint(document, choice), livingOwner);
    busy.reset();
    document.lastError = error; // for the host to read while it is told, and whatever it calls then
    Post(document, error == TyxError::None ? PrintEvent::Ended : PrintEvent::Aborted);
    document.lastError = error;
}

TyxError SetupPrinter(DocData& document, QWidget* owner, PrintDialog dialog)
{
    PageChoice unused;
    return document.printing ? TyxError::Failed : Choose(document, owner, dialog, unused);
}

}
