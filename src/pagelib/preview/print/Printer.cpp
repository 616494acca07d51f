#include "pagelib/preview/print/Printer.h"
#include "pagelib/base/Ascii.h"
#include "pagelib/core/PaperFormats.h"

namespace tyx {

namespace {

constexpr std::pair<std::string_view, std::int16_t> standardBins[] = {{"Upper", 1},
    {"Top", 1},
    {"Lower", 2},
    {"Bottom", 2},
    {"Middle", 3},
    {"Manual", 4},
    {"ManualFeed", 4},
    {"Envelope", 5},
    {"Auto", 7},
    {"AutoSelect", 7},
    {"Default", 7},
    {"Tractor", 8},
    {"LargeCapacity", 11},
    {"Cassette", 14},
    {"Main", 14}};
constexpr int firstOwnBin = 32; // a page holds its bin in a signed byte

template <class Item> const Item* Find(const std::vector<Item>& items, const auto& value, auto member)
{
    const auto found = std::ranges::find(items, value, member);
    return found == items.end() ? nullptr : &*found;
}

std::int16_t InTenths(int length)
{
    return std::int16_t(std::min(MulDiv(length, 1, DevMode::unitsPerTenth), INT16_MAX));
}

void SetPaper(DevMode& mode, std::int16_t id, Size size, const std::string& formName)
{
    mode.paperSize = id;
    mode.paperWidth = InTenths(size.width);
    mode.paperLength = InTenths(size.height);
    mode.formName = formName;
    mode.fields &= ~(DevMode::PaperWidth | DevMode::PaperLength);
    if (id == DevMode::customPaper) mode.fields |= DevMode::PaperWidth | DevMode::PaperLength;
}

std::string Millimetres(int tenths) { return std::to_string(tenths / 10) + '.' + std::to_string(tenths % 10); }

}

void Printer::AddPaper(const std::string& keyword, Size size, const Rect& margins)
{
    const PaperFormat* format = FindPaperFormat(PaperFormatFromSize(size));
    if (format && !Find(papers, format->deviceCode, &Paper::id))
        papers.push_back({std::int16_t(format->deviceCode), keyword, format->size, margins});
    else papers.push_back({std::int16_t(DevMode::customPaper + 1 + papers.size()), keyword, size, margins});
}

void Printer::AddBin(const std::string& keyword, const std::string& binName)
{
    auto id = std::int16_t(firstOwnBin + bins.size());
    for (const auto& [word, standardId] : standardBins)
        if (EqualIgnoringCase(keyword, word) && !Find(bins, standardId, &Bin::id)) id = standardId;
    bins.push_back({id, keyword, binName});
}

const Printer::Paper* Printer::FindPaper(Size size) const
{
    return Find(papers, true, [&](const Paper& paper) { return IsSamePaper(paper.size, size); });
}

const Printer::Bin* Printer::FindBin(const std::string& keyword) const { return Find(bins, keyword, &Bin::keyword); }

const Printer::Paper* Printer::PaperOf(const DevMode& mode) const
{
    const Paper* form = mode.Has(DevMode::FormName) ? Find(papers, mode.formName, &Paper::keyword) : nullptr;
    return form ? form : Find(papers, mode.paperSize, &Paper::id);
}

Rect Printer::GetMargins(const DevMode& mode) const
{
    const Paper* paper = PaperOf(mode);
    const auto [left, top, right, bottom] = paper ? paper->margins : customMargins;
    return mode.orientation == DevMode::landscape ? Rect{bottom, left, top, right} : Rect{left, top, right, bottom};
}

DevMode Printer::Merge(const DevMode& wanted, DevMode mode) const
{
    const auto counts = [&](DevMode::Field field) { return wanted.Has(field) && mode.Has(field); };
    const auto take = [&](DevMode::Field field, std::int16_t DevMode::* value, int least, int most) {
        if (counts(field) && wanted.*value >= least && wanted.*value <= most) mode.*value = wanted.*value;
    };
    take(DevMode::Orientation, &DevMode::orientation, DevMode::portrait, DevMode::landscape);
    take(DevMode::Scale, &DevMode::scale, 1, 1000);
    take(DevMode::Copies, &DevMode::copies, 1, DevMode::mostCopies);
    take(DevMode::Collate, &DevMode::collate, 0, 1);
    take(DevMode::ColorMode, &DevMode::color, DevMode::monochrome, DevMode::inColor);
    take(DevMode::Duplex, &DevMode::duplex, DevMode::oneSided, DevMode::shortEdge);
    if (counts(DevMode::Bin) && Find(bins, wanted.bin, &Bin::id)) mode.bin = wanted.bin;
    if (counts(DevMode::Quality)) MergeQuality(wanted, mode);
    MergePaper(wanted, mode);
    return mode;
}

// Of the two numbers of a resolution, the one that was changed brings the other.
void Printer::MergeQuality(const DevMode& wanted, DevMode& mode) const
{
    const auto isWanted = [&](const Resolution& own) { return own.x == wanted.quality && own.y == wanted.yResolution; };
    const Resolution* resolution = Find(resolutions, true, isWanted);
    if (!resolution && wanted.quality != mode.quality) resolution = Find(resolutions, wanted.quality, &Resolution::x);
    else if (!resolution && wanted.yResolution != mode.yResolution)
        resolution = Find(resolutions, wanted.yResolution, &Resolution::y);
    if (resolution) {
        mode.quality = resolution->x;
        mode.yResolution = resolution->y;
    } else if (wanted.quality <= DevMode::draft && wanted.quality >= DevMode::high) {
        mode.quality = wanted.quality;
    }
}

void Printer::MergePaper(const DevMode& wanted, DevMode& mode) const
{
    if (!wanted.Has(DevMode::PaperSize) && !wanted.Has(DevMode::FormName)) return;
    if (const Paper* paper = PaperOf(wanted)) return SetPaper(mode, paper->id, paper->size, paper->keyword);

    const bool isCustom = wanted.paperSize == DevMode::customPaper;
    const PaperFormat* format = FindPaperFormat(PaperFormatFromDeviceCode(wanted.paperSize));
    if (!isCustom && (!format || !papers.empty())) return;
    const auto [width, height] = isCustom ? wanted.GetPaper() : format->size;
    if (width >= smallestPaper.width && width <= largestPaper.width && height >= smallestPaper.height &&
        height <= largestPaper.height)
        SetPaper(mode, wanted.paperSize, {width, height}, {});
}

JobOptions Printer::GetOptions(const DevMode& mode) const
{
    JobOptions options;
    if (const Bin* bin = Find(bins, mode.bin, &Bin::id)) options["InputSlot"] = bin->keyword;
    if (mode.Has(DevMode::ColorMode)) options["print-color-mode"] = mode.PrintsColors() ? "color" : "monochrome";
    if (mode.Has(DevMode::Duplex))
        options["sides"] = mode.duplex == DevMode::longEdge    ? "two-sided-long-edge"
                           : mode.duplex == DevMode::shortEdge ? "two-sided-short-edge"
                                                               : "one-sided";
    for (const auto& [x, y, keyword] : resolutions)
        if (x == mode.quality && y == mode.yResolution) options["Resolution"] = keyword;
    if (mode.quality < 0)
        options["print-quality"] = mode.quality == DevMode::high ? '5' : mode.quality == DevMode::medium ? '4' : '3';
    return options;
}

std::string Printer::GetMedia(const DevMode& mode) const
{
    const Paper* paper = PaperOf(mode);
    return paper ? paper->keyword
                 : "Custom." + Millimetres(mode.paperWidth) + 'x' + Millimetres(mode.paperLength) + "mm";
}

}
