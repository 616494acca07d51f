#include "pagelib/preview/print/PrintJob.h"
#include "pagelib/preview/print/PrintDialogs.h"
#include "pagelib/preview/print/PrintEvent.h"
#include "pagelib/preview/print/PrintProgress.h"
#include "pagelib/preview/print/PrintSpool.h"
#include "pagelib/preview/Texts.h"
#include <cerrno>

namespace tyx {

namespace {

QString JobNameOf(const DocData& document)
{
    std::string name = document.jobName;
    if (name.empty()) {
        name = program_invocation_short_name;
        if (!document.title.empty()) name += " - " + document.title.substr(0, 80);
    }
    return OnOneLine(HostName(name).left(160), 255); // what a server accepts
}

class PrintJob {
public:
    PrintJob(DocData& document, const std::vector<int>& pages)
        : document(document),
          settings(PrintSettings::Of(document)),
          toFile(settings.toFile),
          plan(pages, settings.mode, !toFile),
          spool(document, settings.GetTarget(), toFile),
          inForce(settings.mode),
          chosenOrientation(settings.mode.orientation)
    {}

    // What single pages have asked for must not hold for the next job.
    ~PrintJob()
    {
        ReturnToChosenBin();
        settings.mode.orientation = chosenOrientation;
    }

    TyxError Run(QWidget* owner)
    {
        PrintProgress progress(document, plan, name, owner, settings.options & PrintSettings::HiddenProgress);
        for (std::size_t side = 0; side < plan.sides.size(); ++side) {
            if (plan.sides[side].page == 0) {
                spool.AddBlank();
                continue;
            }
            progress.Show(side);
            if (const TyxError error = AddPage(plan.sides[side].page, progress); error != TyxError::None) return error;
        }
        spool.End();
        return progress.GoesOnAfterAllEvents() ? spool.GetError() : TyxError::Cancelled;
    }

    TyxError Deliver(const std::string& fileName)
    {
        if (toFile) return spool.SaveAs(fileName);
        JobOptions options{{"copies", std::to_string(plan.copiesByPrinter)},
            {"collate", inForce.collate ? "true" : "false"},
            {"print-scaling", "none"}};
        options.insert(settings.extras.begin(), settings.extras.end());
        return spool.Print(name.toStdString(), options);
    }

private:
    /// The host finds its own current page in every notification but that of painting.
    TyxError OnPage(int number, const std::function<TyxError(const TyxPage&)>& use)
    {
        TyxLayout& layout = document.layout;
        const int before = layout.GetPageNumber();
        const TyxError error = layout.GotoPage(number) ? use(layout.GetPage()) : document.lastError;
        layout.GotoPage(before);
        return error;
    }

    TyxError AddPage(int number, PrintProgress& progress)
    {
        bool changed = false;
        OnPage(number, [&](const TyxPage& page) {
            changed = AdaptTo(page);
            return TyxError::None;
        });
        if (document.host.Send(TyxHostMessage::PrintNewPage, number) == 1 || changed) inForce = settings.mode;
        document.host.Send(TyxHostMessage::PrintDevData, number);
        return OnPage(number, [&](const TyxPage&) {
            const auto goesOn = [&] { return progress.GoesOn(); };
            return spool.AddPage(inForce, goesOn) && goesOn() ? spool.GetError() : TyxError::Cancelled;
        });
    }

    bool AdaptTo(const TyxPage& page) // whether the mode has changed
    {
        DevMode& mode = settings.mode;
        const std::pair before{mode.orientation, mode.bin};
        mode.orientation = page.landscape ? DevMode::landscape : DevMode::portrait;
        ReturnToChosenBin();
        if (page.paperBin != -1) {
            chosenBin = mode.bin;
            settings.Set(DevMode::Bin, &DevMode::bin, page.paperBin);
        }
        return (page.paperBin == -1 && settings.AdaptPaper(page)) || before != std::pair{mode.orientation, mode.bin};
    }

    void ReturnToChosenBin() { settings.mode.bin = std::exchange(chosenBin, {}).value_or(settings.mode.bin); }

    DocData& document;
    PrintSettings& settings;
    const bool toFile;
    const QString name = JobNameOf(document);
    const PrintPlan plan;
    PrintSpool spool;
    DevMode inForce; // the host's changes come into it when it says so
    const std::int16_t chosenOrientation;
    std::optional<std::int16_t> chosenBin; // while a page has its own
};

}

TyxError RunPrintJob(DocData& document, const std::vector<int>& pages, QWidget* owner)
try {
    if (pages.empty()) return TyxError::None;
    const QPointer<QWidget> livingOwner = owner;
    const PrintSettings& settings = PrintSettings::Of(document);
    std::string fileName = settings.fileName;
    if (settings.toFile && fileName.empty())
        if (const TyxError error = AskForFileName(document, owner, fileName); error != TyxError::None) return error;

    PrintJob job(document, pages);
    Send(document, PrintEvent::Start);
    const TyxError error = job.Run(livingOwner);
    return error == TyxError::None ? job.Deliver(fileName) : error;
} catch (const std::exception&) {
    return TyxError::Failed;
}

}
