#include "pagelib/barcode/linear/BarWriter.h"
#include "pagelib/barcode/Digits.h"

namespace tyx {

static TextPosition Or(TextPosition given, TextPosition usual)
{
    return given == TextPosition::Default ? usual : given;
}

BarWriter::BarWriter(const BarParams& params, TextPosition usual)
    : autoChecksum(params.autoChecksum),
      narrow(params.narrow ? params.narrow : 1),
      wide(params.wide ? params.wide : 3),
      textPosition(Or(params.textPosition, usual)),
      addOnTextPosition(Or(params.addOnTextPosition, TextPosition::Above))
{
    code.bars.reserve(5 * std::min(params.text.size(), longestBarText) + 20);
}

void BarWriter::Elements(std::string_view widths)
{
    for (const char width : widths) Element(width == 'n' ? narrow : width == 'w' ? wide : DigitOf(width));
}

void BarWriter::Element(std::int64_t width)
{
    if (isBarNext) code.bars.push_back({code.modules, width, band});
    code.modules += width;
    isBarNext = !isBarNext;
}

void BarWriter::Pairs(std::string_view modules)
{
    std::int64_t start = code.modules;
    code.bars.resize(code.bars.size() + modules.size() / 2);
    for (Bars::Bar& bar : std::span(code.bars).last(modules.size() / 2)) {
        bar.start = start;
        bar.band = band;
        bar.width = DigitOf(modules[0]);
        start += DigitOf(modules[0]) + DigitOf(modules[1]);
        modules.remove_prefix(2);
    }
    code.modules = start;
}

void BarWriter::Space(std::int64_t width)
{
    code.modules += width;
    isBarNext = true;
}

std::optional<Bars::Line> BarWriter::TakeLine(TextPosition position)
{
    if (position == TextPosition::None) return {};
    const bool isBelow = position == TextPosition::Below;
    std::uint8_t& taken = isBelow ? band.bottom : band.top;
    const Bars::Line line{isBelow, taken};
    taken += 2;
    return line;
}

bool BarWriter::WriteWithText(BarEncoder& encode, std::string_view text, TextPosition position)
{
    const std::int64_t start = code.modules;
    const auto line = TakeLine(position);
    if (!encode(*this, text)) return false;
    if (!line) return true;

    std::string shown(text);
    std::erase_if(shown, [](char c) { return c & 0x80; });
    std::ranges::replace_if(shown, [](char c) { return c < ' ' || c == 0x7F; }, ' '); // no font has a sign for them
    const std::int64_t width = code.modules - start;
    const bool isSpread = width >= std::ssize(shown);
    code.texts.push_back({std::move(shown), *line, start, width, isSpread});
    return true;
}

}
