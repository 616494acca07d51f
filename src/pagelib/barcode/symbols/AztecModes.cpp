#include "pagelib/barcode/symbols/AztecModes.h"
#include "pagelib/barcode/Digits.h"
#include <array>

namespace tyx {

namespace {

using namespace std::string_view_literals;

enum Mode : std::uint8_t { Upper, Lower, Mixed, Punct, Digit, Binary, ModeCount };

constexpr int WidthOf(int mode) { return mode == Digit ? 4 : 5; }

/// By mode and byte; 0 where the mode lacks it.
constexpr auto values = [] {
    constexpr std::string_view sets[] = {" ABCDEFGHIJKLMNOPQRSTUVWXYZ",
        " abcdefghijklmnopqrstuvwxyz",
        " \1\2\3\4\5\6\a\b\t\n\v\f\r\33\34\35\36\37@\\^_`|~\177",
        "\r\0\0\0\0!\"#$%&'()*+,-./:;<=>?[]{}"sv, // the gap is that of the pairs
        " 0123456789,."};
    std::array<std::array<std::uint8_t, 256>, Binary> table{};
    for (int mode = 0; mode < Binary; ++mode)
        for (std::size_t i = 0; i < sets[mode].size(); ++i)
            if (sets[mode][i] != 0) table[mode][sets[mode][i]] = std::uint8_t(i + 1);
    return table;
}();

constexpr std::string_view pairs[] = {"\r\n", ". ", ", ", ": "}; // the values 2 to 5

constexpr int ValueOf(int mode, char byte) { return values[mode][std::uint8_t(byte)]; }

struct Latch {
    int bits, count;
};

// From the row's mode to the column's. That to binary is followed by a length, and ends in the mode it came from.
constexpr Latch latches[Binary][ModeCount] = {
    {{0, 0}, {28, 5}, {29, 5}, {29 << 5 | 30, 10}, {30, 5}, {31, 5}},
    {{29 << 5 | 29, 10}, {0, 0}, {29, 5}, {29 << 5 | 30, 10}, {30, 5}, {31, 5}},
    {{29, 5}, {28, 5}, {0, 0}, {30, 5}, {29 << 5 | 30, 10}, {31, 5}},
    {{31, 5}, {31 << 5 | 28, 10}, {31 << 5 | 29, 10}, {0, 0}, {31 << 5 | 30, 10}, {31 << 5 | 31, 10}},
    {{14, 4}, {14 << 5 | 28, 9}, {14 << 5 | 29, 9}, {14 << 10 | 29 << 5 | 30, 14}, {0, 0}, {14 << 5 | 31, 9}},
};

constexpr Mode ModeAfterBinary(int from) { return from == Punct || from == Digit ? Upper : Mode(from); }

constexpr int shortRun = 31, longestRun = shortRun + 2047; // bytes, with a length of 5 bits or of 11 more
constexpr int impossible = INT_MAX / 4;

int BytesOf(AztecUnit unit) { return unit.kind == AztecUnit::Pair ? 2 : 1; }

/// The bits of a unit in a mode, without a shift.
constexpr int CostIn(int mode, AztecUnit unit)
{
    if (unit.kind == AztecUnit::Byte) return ValueOf(mode, unit.text[0]) ? WidthOf(mode) : impossible;
    if (unit.kind == AztecUnit::Flag) return mode == Punct ? 8 + 4 * DigitOf(unit.text[0]) : impossible;
    if (mode == Punct) return 5;
    return ValueOf(mode, unit.text[0]) && ValueOf(mode, unit.text[1]) ? 2 * WidthOf(mode) : impossible;
}

void WriteIn(int mode, AztecUnit unit, BitWriter& bits)
{
    if (unit.kind == AztecUnit::Flag) {
        const int count = DigitOf(unit.text[0]);
        bits.Write(count, 8); // behind the value 0
        for (int i = 1; i <= count; ++i) bits.Write(ValueOf(Digit, unit.text[i]), 4);
    } else if (unit.kind == AztecUnit::Pair && mode == Punct) {
        bits.Write(unsigned(std::ranges::find(pairs, std::string_view(unit.text, 2)) - pairs + 2), 5);
    } else {
        for (int i = 0; i < BytesOf(unit); ++i) bits.Write(ValueOf(mode, unit.text[i]), WidthOf(mode));
    }
}

/// How a mode takes a unit: by itself, or by a shift to upper case or to punctuation.
struct Way {
    int cost;
    Mode set;
};

constexpr Way WayOf(Mode mode, AztecUnit unit)
{
    Way best{CostIn(mode, unit), mode};
    const auto shift = [&](Mode set) {
        if (const int cost = WidthOf(mode) + CostIn(set, unit); cost < best.cost) best = {cost, set};
    };
    if (mode == Lower || mode == Digit) shift(Upper);
    if (mode != Punct) shift(Punct);
    return best;
}

/// The cost of each single byte in each mode, with its shift.
constexpr auto byteCosts = [] {
    std::array<std::array<int, Binary>, 256> table{};
    for (int byte = 0; byte < 256; ++byte)
        for (int mode = 0; mode < Binary; ++mode) {
            const char text = char(byte);
            table[byte][mode] = WayOf(Mode(mode), {&text, AztecUnit::Byte}).cost;
        }
    return table;
}();

/// The cheapest way to stand in each mode behind the units seen so far.
class PathSearch {
public:
    struct Step {
        Mode previous = Upper; // in which the unit before was taken
        Mode via = Upper;      // from which the latch starts; Binary within a run
    };

    explicit PathSearch(std::size_t units) { steps.reserve(units); }

    void Take(AztecUnit unit)
    {
        Relax(steps.emplace_back());
        const bool isByte = unit.kind == AztecUnit::Byte;
        for (int mode = 0; mode < Binary; ++mode) {
            const int cost = isByte ? byteCosts[std::uint8_t(unit.text[0])][mode] : WayOf(Mode(mode), unit).cost;
            costs[mode] = std::min(costs[mode] + cost, impossible);
        }
        const bool wasShort = run <= shortRun;
        run += BytesOf(unit);
        costs[Binary] += 8 * BytesOf(unit) + (wasShort && run > shortRun ? 11 : 0);
        if (unit.kind == AztecUnit::Flag) costs[Binary] = impossible;
    }

    int GetCost() const { return std::ranges::min(costs); }

    /// For each unit, the mode that takes it and the one from which that is entered.
    std::vector<std::pair<Mode, Mode>> GetPath() const
    {
        std::vector<std::pair<Mode, Mode>> path(steps.size());
        Mode mode = Mode(std::ranges::min_element(costs) - costs.begin());
        for (std::size_t i = steps.size(); i-- > 0; mode = steps[i][mode].previous)
            path[i] = {mode, steps[i][mode].via};
        return path;
    }

private:
    void Relax(std::array<Step, ModeCount>& step)
    {
        for (int mode = 0; mode < ModeCount; ++mode) step[mode] = {Mode(mode), Mode(mode)};
        if (costs[Binary] < costs[afterBinary]) {
            costs[afterBinary] = costs[Binary];
            step[afterBinary].previous = Binary;
        }
        if (run + 2 > longestRun) costs[Binary] = impossible;

        const auto before = costs;
        const auto origins = step;
        for (int from = 0; from < Binary; ++from) {
            if (before[from] >= impossible) continue;
            for (int to = 0; to < ModeCount; ++to) {
                const int cost = before[from] + latches[from][to].count + (to == Binary ? 5 : 0);
                if (cost >= costs[to]) continue;
                costs[to] = cost;
                step[to] = origins[from];
            }
        }
        if (step[Binary].via == Binary) return;
        afterBinary = ModeAfterBinary(step[Binary].via);
        run = 0;
    }

    std::array<int, ModeCount> costs{0, impossible, impossible, impossible, impossible, impossible};
    Mode afterBinary = Upper;
    int run = 0; // of bytes
    std::vector<std::array<Step, ModeCount>> steps;
};

void WriteRun(std::span<const AztecUnit> units, BitWriter& bits)
{
    int length = 0;
    for (const AztecUnit unit : units) length += BytesOf(unit);
    if (length <= shortRun) bits.Write(length, 5);
    else bits.Write(length - shortRun, 16);
    for (const AztecUnit unit : units)
        for (int i = 0; i < BytesOf(unit); ++i) bits.Write(std::uint8_t(unit.text[i]), 8);
}

void WriteUnit(Mode mode, AztecUnit unit, BitWriter& bits)
{
    const Mode set = WayOf(mode, unit).set;
    if (set != mode) bits.Write(set == Punct ? 0 : mode == Digit ? 15 : 28, WidthOf(mode));
    WriteIn(set, unit, bits);
}

}

std::optional<AztecUnits> ReadAztecUnits(std::string_view text, bool hasEscapes)
{
    AztecUnits units;
    units.reserve(text.size());
    while (!text.empty()) {
        if (hasEscapes && text.starts_with("\33\33")) text.remove_prefix(1);
        if (hasEscapes && text.size() > 1 && text[0] == '\33' && text[1] >= '0' && text[1] <= '7') {
            const std::size_t count = DigitOf(text[1]);
            if (text.size() < 2 + count || !AllDigits(text.substr(2, count))) return {};
            units.push_back({&text[1], AztecUnit::Flag});
            text.remove_prefix(2 + count);
            continue;
        }
        const bool isPair = text.size() > 1 && std::ranges::any_of(pairs, [&](std::string_view pair) {
            return text[0] == pair[0] && text[1] == pair[1];
        });
        units.push_back({text.data(), isPair ? AztecUnit::Pair : AztecUnit::Byte});
        text.remove_prefix(1 + isPair);
    }
    return units;
}

std::size_t WriteAztecUnits(std::span<const AztecUnit> units, BitWriter& bits, int budget, std::size_t least)
{
    PathSearch search(units.size());
    std::size_t count = 0;
    while (count < units.size() && (count < least || search.GetCost() < budget)) search.Take(units[count++]);

    const auto path = search.GetPath();
    for (std::size_t at = 0, end; at < count; at = end) {
        const auto [mode, via] = path[at];
        bits.Write(latches[via][mode].bits, latches[via][mode].count);
        for (end = at + 1; end < count && path[end].second == Binary;) ++end;
        if (mode == Binary) WriteRun(units.subspan(at, end - at), bits);
        else WriteUnit(mode, units[at], bits);
    }
    return count;
}

}
