// The printer, its mode and its paper, and printing.
#include "pagelib/preview/print/Printing.h"
#include "pagelib/api/Property.h"
#include "pagelib/base/CodePage.h"
#include "pagelib/core/PaperFormats.h"
#include "pagelib/preview/Dialogs.h"
#include "pagelib/preview/print/Cups.h"
#include "pagelib/preview/print/SetupFile.h"

using namespace tyx;
using namespace tyx::form;

namespace {

template <class Work> auto OnSettings(TyxHandle doc, Work work)
{
    return OnDocument(doc, [&](DocData& document) { return work(PrintSettings::Of(document)); });
}

template <class Work> int32_t Change(TyxHandle doc, Work work)
{
    return Attempt(
        doc, [&](DocData& document) { return work(PrintSettings::Of(document)) ? TyxError::None : TyxError::Failed; });
}

int32_t SetMode(TyxHandle doc, DevMode::Field field, int16_t DevMode::* value, int wanted)
{
    return Change(doc, [&](PrintSettings& settings) { return settings.Set(field, value, wanted); });
}

int32_t GetMode(TyxHandle doc, int16_t DevMode::* value)
{
    return OnSettings(doc, [&](PrintSettings& settings) { return settings.HasTarget() ? settings.mode.*value : 0; });
}

int32_t SetPaperSide(TyxHandle doc, int Size::* side, double length)
{
    return Change(doc, [&](PrintSettings& settings) {
        if (!settings.HasTarget()) return false;
        Size paper = settings.mode.GetPaper();
        paper.*side = TyxExternalToInternalUnit(doc, length);
        return settings.SetCustomPaper(paper);
    });
}

struct Geometry {
    Size paper, sheet;
    Rect printable;
};

double Measure(TyxHandle doc, int (*length)(const Geometry&))
{
    return OnSettings(doc, [&](PrintSettings& settings) {
        if (!settings.HasTarget()) return 0.0;
        const Size sheet = settings.mode.GetSheet();
        const auto [left, top, right, bottom] = settings.GetTarget().GetMargins(settings.mode);
        return TyxInternalToExternalUnit(
            doc, length({settings.mode.GetPaper(), sheet, {left, top, sheet.width - right, sheet.height - bottom}}));
    });
}

template <class Item> const Item* At(const std::vector<Item>& items, int index)
{
    return index >= 0 && index < std::ssize(items) ? &items[index] : nullptr;
}

PrintDialog DialogOfSetup(int flags, bool lacksItsFile)
{
    if (!lacksItsFile && (flags == 0 || flags & TYX_SETUP_ONLY_WHEN_MISSING)) return PrintDialog::None;
    return flags & TYX_SETUP_PRINT_DIALOG ? PrintDialog::Print : PrintDialog::Setup;
}

struct ScaleWithinLimits : Real {
    static void Store(double& field, double scale, const DocData&)
    {
        if (scale >= 0.01 && scale <= 6) field = scale;
    }
};

template <int Point::* axis> struct Along : Real {
    static void Store(Point& field, double length, const DocData& document)
    {
        Length::Store(field.*axis, length, document);
    }
    static double Load(Point field, const DocData& document) { return Length::Load(field.*axis, document); }
};

}

// ---- Printing

int32_t TyxPrintDoc(TyxHandle doc, int32_t withDialog)
{
    if (TyxIsPrinting(doc)) return 0;
    return Attempt(doc, [&](DocData& document) {
        PrintDocument(document, OwnerOfDialogs(document), withDialog ? PrintDialog::Print : PrintDialog::None);
    });
}

GETTER(TyxIsPrinting, Number, &DocData::printing)
SETTER(TyxSetPrintPosMode, Number, &DocSettings::printPositionMode)
PROPERTY(PrintOffsetX, Along<&Point::x>, &DocSettings::printOffset)
PROPERTY(PrintOffsetY, Along<&Point::y>, &DocSettings::printOffset)
PROPERTY(PrintScale, ScaleWithinLimits, &DocData::printScale)

void TyxSetPrintOffset(TyxHandle doc, double x, double y)
{
    TyxSetPrintOffsetX(doc, x);
    TyxSetPrintOffsetY(doc, y);
}

void TyxSetPrintOptions(TyxHandle doc, int32_t options)
{
    OnSettings(doc, [&](PrintSettings& settings) { settings.options = options; });
}

// A printer gets a PDF, in which a host's own orders have no place.
int32_t TyxDevSendData(TyxHandle doc, const void*, int32_t)
{
    return Attempt(doc, [](DocData&) { return TyxError::Failed; });
}

// ---- The job

void TyxSetDevFromPage(TyxHandle doc, int32_t page)
{
    OnSettings(doc, [&](PrintSettings& settings) {
        settings.fromPage = uint16_t(std::clamp(page, 0, UINT16_MAX));
        settings.fromPageSet = true;
    });
}

void TyxSetDevToPage(TyxHandle doc, int32_t page)
{
    OnSettings(doc, [&](PrintSettings& settings) {
        settings.toPage = uint16_t(std::clamp(page, 0, UINT16_MAX));
        settings.toPageSet = true;
    });
}

int32_t TyxGetDevFromPage(TyxHandle doc)
{
    return OnSettings(doc, [](PrintSettings& settings) { return settings.fromPage; });
}
int32_t TyxGetDevToPage(TyxHandle doc)
{
    return OnSettings(doc, [](PrintSettings& settings) { return settings.toPage; });
}

void TyxSetDevToFile(TyxHandle doc, int32_t on)
{
    OnSettings(doc, [&](PrintSettings& settings) { settings.toFile = on; });
}

int32_t TyxGetDevToFile(TyxHandle doc)
{
    return OnSettings(doc, [](PrintSettings& settings) { return settings.toFile; });
}

void TyxSetDevFileName(TyxHandle doc, const char* fileName)
{
    OnSettings(doc, [&](PrintSettings& settings) { settings.fileName = TextOf(fileName); });
}

void TyxGetDevFileName(TyxHandle doc, char* buffer, int32_t* size)
{
    OnSettings(doc, [&](PrintSettings& settings) { CopyText(settings.fileName, buffer, size); });
}

SETTER(TyxSetDevJobName, Bytes, &DocData::jobName)

void TyxGetDevJobName(TyxHandle doc, char* buffer, int32_t* size)
{
    OnDocument(doc, [&](DocData& document) { CopyText(document.jobName, buffer, size); });
}

// ---- The printer

int32_t TyxSetDevice(TyxHandle doc, const char* name)
{
    return Change(doc, [&](PrintSettings& settings) { return settings.SetDevice(std::string(TextOf(name))); });
}

void TyxGetDevice(TyxHandle doc, char* buffer, int32_t* size)
{
    OnSettings(doc,
        [&](PrintSettings& settings) { CopyText(settings.HasPrinter() ? settings.printer->name : "", buffer, size); });
}

int32_t TyxDevEnum(TyxHandle doc)
{
    return OnSettings(
        doc, [](PrintSettings& settings) { return int32_t((settings.listedPrinters = ListPrinters()).size()); });
}

void TyxGetDevEntry(TyxHandle doc, int32_t index, char* buffer, int32_t* size)
{
    OnSettings(doc, [&](PrintSettings& settings) {
        const std::string* name = At(settings.listedPrinters, index);
        CopyText(name ? *name : "", buffer, size);
    });
}

int32_t TyxSetupPrinter(TyxHandle doc, const char* fileName, int32_t flags)
{
    return OnDocument(doc, [&](DocData& document) {
        const bool hasFile = !TextOf(fileName).empty();
        const bool lacksItsFile = hasFile && !TyxReadPrinterSetup(doc, fileName);
        if (lacksItsFile && flags == 0) return TYX_SETUP_FILE_NOT_READ;
        document.lastError = SetupPrinter(document, OwnerOfDialogs(document), DialogOfSetup(flags, lacksItsFile));
        if (document.lastError == TyxError::Cancelled) return TYX_SETUP_CANCELLED;
        if (document.lastError != TyxError::None) return TYX_SETUP_FAILED;
        return hasFile && !TyxWritePrinterSetup(doc, fileName) ? TYX_SETUP_FILE_NOT_WRITTEN : TYX_SETUP_DONE;
    });
}

int32_t TyxReadPrinterSetup(TyxHandle doc, const char* fileName)
{
    return Attempt(doc, [&](DocData& document) {
        return ReadPrinterSetup(PrintSettings::Of(document), std::string(TextOf(fileName)));
    });
}

int32_t TyxWritePrinterSetup(TyxHandle doc, const char* fileName)
{
    return Attempt(doc, [&](DocData& document) {
        return WritePrinterSetup(PrintSettings::Of(document), std::string(TextOf(fileName)));
    });
}

// ---- Its mode

#define MODE(Name, field, value)                                                                                       \
    int32_t TyxSetDev##Name(TyxHandle doc, int32_t wanted)                                                             \
    {                                                                                                                  \
        return SetMode(doc, DevMode::field, &DevMode::value, wanted);                                                  \
    }                                                                                                                  \
    int32_t TyxGetDev##Name(TyxHandle doc) { return GetMode(doc, &DevMode::value); }

MODE(ScalePercent, Scale, scale)
MODE(PrintQuality, Quality, quality)
MODE(YResolution, YResolution, yResolution)
MODE(Color, ColorMode, color)
MODE(Duplex, Duplex, duplex)
MODE(TTOption, TrueTypeOption, trueTypeOption)
MODE(PaperBin, Bin, bin)
MODE(Copies, Copies, copies)

int32_t TyxSetDevCollate(TyxHandle doc, int32_t on)
{
    return SetMode(doc, DevMode::Collate, &DevMode::collate, on != 0);
}
int32_t TyxGetDevCollate(TyxHandle doc) { return GetMode(doc, &DevMode::collate); }

int32_t TyxSetDevOrientation(TyxHandle doc, int32_t orientation)
{
    return Change(doc, [&](PrintSettings& settings) {
        if (!settings.Set(DevMode::Orientation, &DevMode::orientation, orientation)) return false;
        return settings.orientationForced = true;
    });
}

int32_t TyxGetDevOrientation(TyxHandle doc) { return GetMode(doc, &DevMode::orientation); }

// ---- Its paper

int32_t TyxSetDevPaperFormat(TyxHandle doc, int32_t format)
{
    return Change(doc, [&](PrintSettings& settings) { return settings.SetPaperFormat(format); });
}

int32_t TyxGetDevPaperFormat(TyxHandle doc)
{
    return OnSettings(doc, [](PrintSettings& settings) {
        return settings.HasTarget() ? PaperFormatFromSize(settings.mode.GetPaper()) : 1;
    });
}

int32_t TyxSetDevPaperWidth(TyxHandle doc, double width) { return SetPaperSide(doc, &Size::width, width); }
int32_t TyxSetDevPaperHeight(TyxHandle doc, double height) { return SetPaperSide(doc, &Size::height, height); }

#define LENGTH(Name, length)                                                                                           \
    double TyxGetDev##Name(TyxHandle doc)                                                                              \
    {                                                                                                                  \
        return Measure(doc, [](const Geometry& geometry) { return geometry.length; });                                 \
    }

LENGTH(PaperWidth, paper.width)
LENGTH(PaperHeight, paper.height)
LENGTH(PhysPageWidth, sheet.width)
LENGTH(PhysPageHeight, sheet.height)
LENGTH(PrinterOffsetX, printable.left)
LENGTH(PrinterOffsetY, printable.top)
LENGTH(PrintableWidth, printable.Width())
LENGTH(PrintableHeight, printable.Height())

int32_t TyxDevEnumPaperBins(TyxHandle doc)
{
    return OnSettings(doc, [](PrintSettings& settings) {
        if (settings.HasPrinter()) settings.listedBins = settings.printer->bins;
        return int32_t(settings.listedBins.size());
    });
}

void TyxGetDevPaperBinName(TyxHandle doc, int32_t index, char* buffer, int32_t* size)
{
    OnSettings(doc, [&](PrintSettings& settings) {
        constexpr std::size_t longest = 24;
        const Printer::Bin* bin = At(settings.listedBins, index);
        CopyText(bin ? Utf8ToCharset(bin->name, defaultCharset).substr(0, longest) : "", buffer, size);
    });
}

int32_t TyxGetDevPaperBinID(TyxHandle doc, int32_t index)
{
    return OnSettings(doc, [&](PrintSettings& settings) {
        const Printer::Bin* bin = At(settings.listedBins, index);
        return bin ? bin->id : 1;
    });
}
