#include "pagelib/barcode/symbols/DataMatrixEcc200.h"
#include "pagelib/barcode/symbols/DataMatrixModes.h"
#include <algorithm>
#include <array>

namespace tyx {

namespace {

struct SymbolSize {
    int rows, columns, regionsDown, regionsAcross, capacity, checkWords, blocks;
};

constexpr std::size_t squareSizes = 24;
constexpr std::array<SymbolSize, 30> sizes{{
    {10, 10, 1, 1, 3, 5, 1},
    {12, 12, 1, 1, 5, 7, 1},
    {14, 14, 1, 1, 8, 10, 1},
    {16, 16, 1, 1, 12, 12, 1},
    {18, 18, 1, 1, 18, 14, 1},
    {20, 20, 1, 1, 22, 18, 1},
    {22, 22, 1, 1, 30, 20, 1},
    {24, 24, 1, 1, 36, 24, 1},
    {26, 26, 1, 1, 44, 28, 1},
    {32, 32, 2, 2, 62, 36, 1},
    {36, 36, 2, 2, 86, 42, 1},
    {40, 40, 2, 2, 114, 48, 1},
    {44, 44, 2, 2, 144, 56, 1},
    {48, 48, 2, 2, 174, 68, 1},
    {52, 52, 2, 2, 204, 84, 2},
    {64, 64, 4, 4, 280, 112, 2},
    {72, 72, 4, 4, 368, 144, 4},
    {80, 80, 4, 4, 456, 192, 4},
    {88, 88, 4, 4, 576, 224, 4},
    {96, 96, 4, 4, 696, 272, 4},
    {104, 104, 4, 4, 816, 336, 6},
    {120, 120, 6, 6, 1050, 408, 6},
    {132, 132, 6, 6, 1304, 496, 8},
    {144, 144, 6, 6, 1558, 620, 10},
    {8, 18, 1, 1, 5, 7, 1},
    {8, 32, 1, 2, 10, 11, 1},
    {12, 26, 1, 1, 16, 14, 1},
    {12, 36, 1, 2, 22, 18, 1},
    {16, 36, 1, 2, 32, 24, 1},
    {16, 48, 1, 2, 49, 28, 1},
}};

std::span<const SymbolSize> SizesFor(int rows, int columns)
{
    if (rows == 0 && columns == 0) return std::span(sizes).first(squareSizes);
    for (const SymbolSize& size : sizes)
        if ((rows == 0 || rows == size.rows) && (columns == 0 || columns == size.columns)) return {&size, 1};
    return {};
}

void Pad(Codewords& words, int capacity)
{
    constexpr int pad = 129;
    if (std::ssize(words) < capacity) words.push_back(pad);
    for (int position = int(words.size()) + 1; position <= capacity; ++position)
        words.push_back(std::uint16_t((pad + 149 * position % 253) % 254 + 1));
}

/// Lays codewords out along the diagonals of the data area, which is the regions without their borders.
class Placement {
public:
    Placement(const SymbolSize& size, const Codewords& words)
        : rows(size.rows - 2 * size.regionsDown),
          columns(size.columns - 2 * size.regionsAcross),
          next(words.begin()),
          taken(rows, columns),
          symbol(size.rows, size.columns)
    {
        const int regionRows = rows / size.regionsDown, regionColumns = columns / size.regionsAcross;
        for (int row = 0; row < rows; ++row) symbolRow[row] = row + row / regionRows * 2 + 1;
        for (int column = 0; column < columns; ++column) symbolColumn[column] = column + column / regionColumns * 2 + 1;
        DrawBorders(regionRows + 2, regionColumns + 2);
        PlaceAll();
    }

    ModuleMatrix Take() { return std::move(symbol); }

private:
    struct Place {
        int row, column;
    };
    using Shape = std::array<Place, 8>; // of a codeword, from its highest bit

    void DrawBorders(int height, int width)
    {
        for (int top = 0; top < symbol.GetRows(); top += height)
            for (int column = 0; column < symbol.GetColumns(); ++column) {
                symbol.Set(top, column, column % 2 == 0);
                symbol.Set(top + height - 1, column);
            }
        for (int left = 0; left < symbol.GetColumns(); left += width)
            for (int row = 0; row < symbol.GetRows(); ++row) {
                symbol.Set(row, left);
                symbol.Set(row, left + width - 1, row % 2 == 1);
            }
    }

    void PlaceAll()
    {
        int row = 4, column = 0;
        do {
            PlaceCorner(row, column);
            for (; row >= 0 && column < columns; row -= 2, column += 2) PlaceUsual(row, column);
            row += 1, column += 3;
            for (; row < rows && column >= 0; row += 2, column -= 2) PlaceUsual(row, column);
            row += 3, column += 1;
        } while (row < rows || column < columns);

        if (taken.IsDark(rows - 1, columns - 1)) return;
        Set(rows - 1, columns - 1, true);
        Set(rows - 2, columns - 2, true);
    }

    /// Here, negative places count from the far edge.
    void PlaceCorner(int row, int column)
    {
        const auto place = [&](const Shape& shape) {
            int word = *next++;
            for (const auto [r, c] : shape) Set((r + rows) % rows, (c + columns) % columns, (word <<= 1) & 0x100);
        };
        if (row == rows && column == 0)
            place({{{-1, 0}, {-1, 1}, {-1, 2}, {0, -2}, {0, -1}, {1, -1}, {2, -1}, {3, -1}}});
        if (row == rows - 2 && column == 0 && columns % 4 != 0)
            place({{{-3, 0}, {-2, 0}, {-1, 0}, {0, -4}, {0, -3}, {0, -2}, {0, -1}, {1, -1}}});
        if (row == rows - 2 && column == 0 && columns % 8 == 4)
            place({{{-3, 0}, {-2, 0}, {-1, 0}, {0, -2}, {0, -1}, {1, -1}, {2, -1}, {3, -1}}});
        if (row == rows + 4 && column == 2 && columns % 8 == 0)
            place({{{-1, 0}, {-1, -1}, {0, -3}, {0, -2}, {0, -1}, {1, -3}, {1, -2}, {1, -1}}});
    }

    /// By its bottom right module. What sticks out at one edge comes in at the other.
    void PlaceUsual(int row, int column)
    {
        constexpr Shape shape{{{-2, -2}, {-2, -1}, {-1, -2}, {-1, -1}, {-1, 0}, {0, -2}, {0, -1}, {0, 0}}};
        if (row < 0 || row >= rows || column < 0 || column >= columns || taken.IsDark(row, column)) return;
        int word = *next++;
        for (const Place offset : shape) {
            int r = row + offset.row, c = column + offset.column;
            if (r < 0) r += rows, c += 4 - (rows + 4) % 8;
            if (c < 0) c += columns, r += 4 - (columns + 4) % 8;
            Set(r, c, (word <<= 1) & 0x100);
        }
    }

    void Set(int row, int column, bool dark)
    {
        taken.Set(row, column);
        symbol.Set(symbolRow[row], symbolColumn[column], dark);
    }

    const int rows, columns;
    std::array<int, 132> symbolRow, symbolColumn;
    Codewords::const_iterator next;
    ModuleMatrix taken, symbol;
};

}

Encoded<ModuleMatrix> EncodeDataMatrixEcc200(std::string_view text, int rows, int columns)
{
    const auto tokens = ReadDataMatrixText(text);
    if (!tokens) return tokens.error;
    const std::span<const SymbolSize> allowed = SizesFor(rows, columns);
    std::vector<int> capacities(allowed.size());
    std::ranges::transform(allowed, capacities.begin(), &SymbolSize::capacity);

    auto [words, error] = EncodeDataMatrixTokens(tokens.value, capacities);
    if (error != BarcodeError::None) return error;
    const auto size = std::ranges::lower_bound(allowed, std::ssize(words), {}, &SymbolSize::capacity);
    if (size == allowed.end()) return BarcodeError::NoSuchSize;
    Pad(words, size->capacity);
    ReedSolomon(8, size->checkWords / size->blocks).Protect(words, size->blocks);
    return Placement(*size, words).Take();
}

}
