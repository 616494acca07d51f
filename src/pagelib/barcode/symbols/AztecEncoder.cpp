#include "pagelib/barcode/symbols/AztecEncoder.h"
#include "pagelib/barcode/Digits.h"
#include "pagelib/barcode/symbols/AztecModes.h"
#include "pagelib/barcode/symbols/ReedSolomon.h"
#include <cstdlib>

namespace tyx {

namespace {

constexpr int compactControl = 100, fullControl = 200, runeControl = 300; // the first two, plus the layers
constexpr int mostSymbols = 26;
constexpr std::size_t longestText = 8000, longestId = 24; // the first for each symbol: more than any holds

struct Format {
    bool isCompact;
    int layers;

    int Capacity() const { return ((isCompact ? 88 : 112) + 16 * layers) * layers; } // bits
    int WordSize() const { return layers <= 2 ? 6 : layers <= 8 ? 8 : layers <= 22 ? 10 : 12; }
    int Words() const { return Capacity() / WordSize(); }
    int MostDataWords() const { return isCompact ? std::min(Words() - 1, 64) : Words() - 1; }
    int Side() const { return isCompact ? 11 + 4 * layers : 15 + 4 * layers + (4 * layers + 13) / 30 * 2; }
};

// ---- Bits and codewords

/// The bits of each symbol; none for a text that cannot be encoded. Readers fail on a symbol that holds only its
/// header, so each gets some of the text, and a text that is too short for that makes fewer.
std::vector<BitWriter> MessagesOf(std::string_view text, const AztecSettings& settings)
{
    const int wanted = std::max(settings.multipleSymbols, 1);
    if (wanted > mostSymbols || text.size() > wanted * longestText) return {};
    const auto units = ReadAztecUnits(text, settings.flags);
    if (!units || units->empty()) return {};
    const int count = std::min(wanted, int(units->size()));
    BitWriter whole;
    WriteAztecUnits(*units, whole);
    if (count == 1) return {std::move(whole)};

    const std::string id = settings.id.substr(0, longestId);
    if (id.find(' ') != id.npos) return {}; // a reader takes it for the end
    const std::string prefix = id.empty() ? id : ' ' + id + ' ';
    const int budget = whole.GetSize() / count + 15 + 5 * int(prefix.size());
    std::vector<BitWriter> messages(count);
    auto next = units->begin();
    for (int i = 0; i < count; ++i) {
        const std::string header = prefix + char('A' + i) + char('A' + count - 1);
        AztecUnits part = *ReadAztecUnits(header, false);
        const std::size_t ofHeader = part.size();
        const int following = count - 1 - i;
        part.insert(part.end(), next, units->end() - following);
        messages[i].Write(29 << 5 | 29, 10); // to mixed and back: one symbol of several
        next += WriteAztecUnits(part, messages[i], following ? budget : INT_MAX, ofHeader + 1) - ofHeader;
    }
    return messages;
}

/// No codeword is all light or all dark: one that would be ends with a bit of the other kind.
Codewords Stuffed(const BitWriter& bits, int wordSize)
{
    Codewords words;
    const unsigned allDark = (1u << wordSize) - 1;
    for (int at = 0; at < bits.GetSize();) {
        const int missing = std::max(at + wordSize - bits.GetSize(), 0);
        const unsigned word = bits.Read(at, wordSize) | ((1u << missing) - 1);
        const unsigned stuffed = word <= 1 ? 1 : std::min(word, allDark - 1);
        words.push_back(std::uint16_t(stuffed));
        at += stuffed == 1 || stuffed == allDark - 1 ? wordSize - 1 : wordSize;
    }
    return words;
}

/// The formats that the control allows for so many bits, from the smallest.
std::vector<Format> FormatsFor(int bits, int control, bool isMenu)
{
    const int mostCompactLayers = isMenu ? 1 : 4, mostLayers = isMenu ? 22 : 32;
    if (control > compactControl && control <= compactControl + mostCompactLayers)
        return {{true, control - compactControl}};
    if (control > fullControl && control <= fullControl + mostLayers) return {{false, control - fullControl}};
    if (control < 0 || control >= 100) return {};

    const int needed = control == 0 ? int((bits + 18) / 0.77) : bits + (control * (bits - 1) + 99) / (100 - control);
    std::vector<Format> formats;
    formats.reserve(mostCompactLayers + mostLayers);
    const auto add = [&](bool isCompact, int most) {
        for (Format format{isCompact, 1}; format.layers <= most; ++format.layers)
            if (format.Capacity() >= needed) formats.push_back(format);
    };
    if (isMenu ? needed <= 102 : bits <= 512) add(true, mostCompactLayers);
    add(false, mostLayers);
    return formats;
}

// ---- Modules

/// Draws one symbol of an image. Places count from its centre.
class SymbolDrawer {
public:
    SymbolDrawer(ModuleMatrix& image, Format format, int index)
        : image(image),
          format(format),
          half(format.Side() / 2),
          centre(index * (format.Side() + 1) + half),
          core(format.isCompact ? 5 : 7)
    {}

    void DrawFinder()
    {
        for (int y = 1 - core; y < core; ++y)
            for (int x = 1 - core; x < core; ++x) Set(x, y, std::max(std::abs(x), std::abs(y)) % 2 == 0);
        for (const int y : {-core, 1 - core}) Set(-core, y), Set(core, y);
        Set(1 - core, -core);
        Set(core, core - 1);
        if (format.isCompact) return;
        for (int line = -half / 16 * 16; line <= half; line += 16)
            for (int along = -half / 2 * 2; along <= half; along += 2) Set(line, along), Set(along, line);
    }

    /// Around the bullseye, clockwise from its top left corner.
    void DrawModeMessage(int message, int mask = 0)
    {
        Codewords nibbles;
        for (int shift = format.isCompact ? 4 : 12; shift >= 0; shift -= 4) nibbles.push_back(message >> shift & 15);
        ReedSolomon(4, format.isCompact ? 5 : 6).Protect(nibbles);
        int bit = 0;
        for (int side = 0; side < 4; ++side)
            for (int along = 2 - core; along <= core - 2; ++along) {
                if (IsOnGrid(along)) continue;
                SetOnSide(side, along, core, (nibbles[bit / 4] ^ mask) >> (3 - bit % 4) & 1);
                ++bit;
            }
    }

    /// From the inside out, the last bit first.
    void DrawLayers(const Codewords& words)
    {
        auto word = words.rbegin();
        const int wordSize = format.WordSize();
        int bit = 0;
        const auto next = [&] {
            if (word == words.rend()) return false;
            const bool isDark = *word >> bit & 1;
            if (++bit == wordSize) bit = 0, ++word;
            return isDark;
        };
        for (int layer = 0, outer = core; layer < format.layers; ++layer) {
            const int inner = RingAfter(outer);
            outer = RingAfter(inner);
            for (int side = 0; side < 4; ++side)
                for (int along = 1 - inner; along <= outer; ++along) {
                    if (IsOnGrid(along)) continue;
                    SetOnSide(side, along, inner, next());
                    SetOnSide(side, along, outer, next());
                }
        }
    }

private:
    bool IsOnGrid(int distance) const { return !format.isCompact && distance % 16 == 0; }
    int RingAfter(int ring) const { return ring + 1 + IsOnGrid(ring + 1); }
    void Set(int x, int y, bool dark = true) { image.Set(half + y, centre + x, dark); }

    void SetOnSide(int side, int along, int ring, bool dark)
    {
        switch (side) {
        case 0: return Set(along, -ring, dark);
        case 1: return Set(ring, along, dark);
        case 2: return Set(-along, ring, dark);
        default: return Set(-ring, -along, dark);
        }
    }

    ModuleMatrix& image;
    const Format format;
    const int half, centre, core; // the last is the ring of the mode message
};

ModuleMatrix Rune(int number)
{
    const Format format{true, 0};
    ModuleMatrix image(format.Side(), format.Side());
    SymbolDrawer drawer(image, format, 0);
    drawer.DrawFinder();
    drawer.DrawModeMessage(number & 0xFF, 0xA);
    return image;
}

ModuleMatrix Symbols(std::vector<Codewords> symbols, Format format, bool isMenu)
{
    ModuleMatrix image(format.Side(), int(symbols.size()) * (format.Side() + 1) - 1);
    const int countBits = format.isCompact ? 6 : 11;
    int index = 0;
    for (Codewords& words : symbols) {
        const int data = int(words.size());
        ReedSolomon(format.WordSize(), format.Words() - data).Protect(words);
        SymbolDrawer drawer(image, format, index++);
        drawer.DrawFinder();
        drawer.DrawModeMessage((format.layers - 1) << countBits | isMenu << (countBits - 1) | (data - 1));
        drawer.DrawLayers(words);
    }
    return image;
}

}

Encoded<ModuleMatrix> EncodeAztec(std::string_view text, const AztecSettings& settings)
{
    if (settings.control == runeControl) return Rune(LeadingNumber(text));
    const std::vector<BitWriter> messages = MessagesOf(text, settings);
    if (messages.empty()) return BarcodeError::Failed;

    const int fullest = std::ranges::max_element(messages, {}, &BitWriter::GetSize)->GetSize();
    for (const Format format : FormatsFor(fullest, settings.control, settings.menu)) {
        std::vector<Codewords> symbols;
        for (const BitWriter& bits : messages) symbols.push_back(Stuffed(bits, format.WordSize()));
        if (std::ranges::all_of(
                symbols, [&](const Codewords& words) { return std::ssize(words) <= format.MostDataWords(); }))
            return Symbols(std::move(symbols), format, settings.menu);
    }
    return BarcodeError::Failed;
}

}
