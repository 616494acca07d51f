#include "pagelib/preview/print/PrintSettings.h"
#include "pagelib/core/DocData.h"
#include "pagelib/core/PaperFormats.h"
#include "pagelib/preview/print/Cups.h"

namespace tyx {

PrintSettings& PrintSettings::Of(DocData& document)
{
    if (!document.printSettings) document.printSettings = std::make_shared<PrintSettings>();
    return *document.printSettings;
}

bool PrintSettings::SetDevice(const std::string& name)
{
    std::optional<Printer> found = FindPrinter(name);
    if (!found) return false;
    printer = std::move(found);
    mode = printer->defaults;
    extras.clear();
    return true;
}

bool PrintSettings::HasPrinter() { return printer || SetDevice({}); }

Printer PrintSettings::GetTarget() const
{
    Printer target = printer.value_or(Printer());
    if (!toFile) return target;
    const Printer file;
    target.papers.clear();
    target.smallestPaper = file.smallestPaper;
    target.largestPaper = file.largestPaper;
    target.customMargins = file.customMargins;
    return target;
}

bool PrintSettings::Set(DevMode::Field field, std::int16_t DevMode::* value, int wanted)
{
    if (!HasTarget() || !mode.Has(field)) return false;
    DevMode changed = mode;
    changed.*value = std::int16_t(std::clamp(wanted, INT16_MIN, INT16_MAX));
    mode = GetTarget().Merge(changed, mode);
    return mode.*value == wanted;
}

bool PrintSettings::SetPaperFormat(int code)
{
    const PaperFormat* format = FindPaperFormat(code);
    if (!format || !HasTarget()) return false;
    const Printer target = GetTarget();
    const Printer::Paper* own = target.FindPaper(format->size);
    return Set(DevMode::PaperSize, &DevMode::paperSize, own ? own->id : format->deviceCode);
}

bool PrintSettings::SetCustomPaper(Size size)
{
    const int width = MulDiv(size.width, 1, DevMode::unitsPerTenth),
              length = MulDiv(size.height, 1, DevMode::unitsPerTenth);
    if (!HasTarget() || std::min(width, length) <= 0 || std::max(width, length) > INT16_MAX) return false;
    DevMode changed = mode;
    changed.paperSize = DevMode::customPaper;
    changed.paperWidth = std::int16_t(width);
    changed.paperLength = std::int16_t(length);
    mode = GetTarget().Merge(changed, mode);
    return mode.paperSize == DevMode::customPaper && mode.GetPaper() == changed.GetPaper();
}

bool PrintSettings::SetPaper(Size size)
{
    if (IsSamePaper(size, mode.GetPaper())) return true;
    const Printer target = GetTarget();
    if (const Printer::Paper* own = target.FindPaper(size))
        return Set(DevMode::PaperSize, &DevMode::paperSize, own->id);
    return SetPaperFormat(PaperFormatFromSize(size)) || SetCustomPaper(size);
}

bool PrintSettings::AdaptPaper(const TyxPage& page)
{
    const Size before = mode.GetPaper();
    if (!(options & KeepPaper)) SetPaper(page.landscape ? Size{page.size.height, page.size.width} : page.size);
    return mode.GetPaper() != before;
}

PageRange PrintSettings::GetRange(int pageCount) const
{
    const int from = fromPageSet ? std::clamp<int>(fromPage, 1, pageCount) : 1;
    const int to = toPageSet ? std::clamp<int>(toPage, 1, pageCount) : pageCount;
    return {std::min(from, to), std::max(from, to)};
}

}
