#pragma once
#include "pagelib/core/TyxLayout.h"
#include "pagelib/preview/print/Printer.h"

namespace tyx {

/// The printer of a document and all that its host or its user has chosen, kept from job to job.
struct PrintSettings {
    enum Option { EvenPages = 0x1, OddPages = 0x2, HiddenProgress = 0x4, KeepPaper = 0x10 };

    static PrintSettings& Of(DocData& document);

    bool SetDevice(const std::string& name); // with its defaults; without a name, the default printer
    bool HasPrinter();                       // which is the default one, until another is chosen
    bool HasTarget() { return HasPrinter() || toFile; }
    Printer GetTarget() const; // for a file, the printer with any paper

    // Each changes the mode as far as the target can follow, and tells whether it could.
    bool Set(DevMode::Field field, std::int16_t DevMode::* value, int wanted);
    bool SetPaperFormat(int code);
    bool SetCustomPaper(Size size);
    bool SetPaper(Size size);             // one of the printer's own if it can be
    bool AdaptPaper(const TyxPage& page); // here: whether the paper is another now

    PageRange GetRange(int pageCount) const;

    std::optional<Printer> printer;
    DevMode mode;
    bool orientationForced = false; // or else the dialog shows that of the first page
    std::uint16_t fromPage = 1, toPage = 1;
    bool fromPageSet = false, toPageSet = false; // or else they are the document's first and last
    bool toFile = false;
    std::string fileName;
    int options = 0;
    JobOptions extras; // what else the user has chosen in this printer's dialog

    std::vector<std::string> listedPrinters; // as the host has last enumerated them
    std::vector<Printer::Bin> listedBins;
};

}
