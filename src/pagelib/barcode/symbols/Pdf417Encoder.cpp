#include "pagelib/barcode/symbols/Pdf417Encoder.h"
#include "pagelib/barcode/symbols/Pdf417Compaction.h"
#include "pagelib/barcode/symbols/Pdf417Patterns.h"
#include <algorithm>
#include <array>
#include <bit>
#include <cmath>

namespace tyx {

namespace {

constexpr int modulus = 929, mostWords = 928, mostDataWords = 926, mostLevel = 8;
constexpr int leastRows = 3, mostRows = 90, mostColumns = 30;
constexpr std::size_t longestText = 5420;

struct Shape {
    int rows, columns;
};

int CheckWordsOf(int level) { return 2 << level; }
int LevelWithin(int words) { return std::clamp(int(std::bit_width(unsigned(words))) - 2, 0, mostLevel); }
int UsualLevel(int dataWords) { return dataWords < 41 ? 2 : dataWords < 161 ? 3 : dataWords < 321 ? 4 : 5; }

/// For a symbol that is about twice as wide as it is high.
int UsualColumns(int words)
{
    constexpr double aspect = 0.5, b = 73 * aspect - 4;
    return int(std::lround((std::sqrt(b * b + 68 * aspect * words * pdf417RowHeight) - b) / (34 * aspect)));
}

Shape ShapeFor(int words, const Pdf417Settings& settings)
{
    const auto across = [&](int count) { return (words - 1) / count + 1; };
    Shape shape;
    if (settings.rows != 0) {
        const int rows = std::clamp(settings.rows, leastRows, mostRows);
        shape = across(rows) <= mostColumns ? Shape{rows, across(rows)} : Shape{across(mostColumns), mostColumns};
    } else {
        const int columns = std::clamp(settings.columns ? settings.columns : UsualColumns(words), 1, mostColumns);
        const int rows = std::max(across(columns), leastRows);
        shape = rows <= mostRows ? Shape{rows, columns} : Shape{mostRows, across(mostRows)};
    }
    if (shape.rows * shape.columns <= mostWords) return shape;
    return shape.columns < 22 ? Shape{58, 16} : Shape{32, 29};
}

/// The product of (x - 3^i), from its highest coefficient.
const std::vector<int>& GeneratorOf(int level)
{
    static const auto generators = [] {
        std::array<std::vector<int>, mostLevel + 1> all;
        std::vector<int> product{1};
        int root = 1;
        for (int each = 0; each <= mostLevel; ++each) {
            while (std::ssize(product) <= CheckWordsOf(each)) {
                root = root * 3 % modulus;
                product.push_back(0);
                for (std::size_t i = product.size() - 1; i > 0; --i)
                    product[i] = (product[i] + product[i - 1] * (modulus - root)) % modulus;
            }
            all[each] = product;
        }
        return all;
    }();
    return generators[level];
}

void Protect(Codewords& words, int level)
{
    const std::vector<int>& generator = GeneratorOf(level);
    const std::size_t data = words.size();
    std::vector<int> rest(words.begin(), words.end()); // reduced only when it is read: 512 products fit
    rest.resize(data + CheckWordsOf(level));
    for (std::size_t at = 0; at < data; ++at) {
        const int factor = modulus - rest[at] % modulus;
        for (std::size_t i = 1; i < generator.size(); ++i) rest[at + i] += factor * generator[i];
    }
    for (std::size_t at = data; at < rest.size(); ++at) words.push_back((modulus - rest[at] % modulus) % modulus);
}

ModuleMatrix Modules(const Codewords& words, Shape shape, int level)
{
    constexpr unsigned start = 0x1FEA8, stop = 0x3FA29;
    const int facts[] = {(shape.rows - 1) / 3, 3 * level + (shape.rows - 1) % 3, shape.columns - 1};
    ModuleMatrix symbol(shape.rows, 17 * (shape.columns + 3) + 18);
    for (int row = 0; row < shape.rows; ++row) {
        int column = 0;
        const auto draw = [&](unsigned pattern, int width) {
            while (width-- > 0) symbol.Set(row, column++, pattern >> width & 1);
        };
        const auto drawWord = [&](int word) { draw(0x10000 | pdf417Patterns[row % 3][word], 17); };
        draw(start, 17);
        drawWord(row / 3 * 30 + facts[row % 3]);
        for (int i = 0; i < shape.columns; ++i) drawWord(words[row * shape.columns + i]);
        drawWord(row / 3 * 30 + facts[(row + 2) % 3]);
        draw(stop, 18);
    }
    return symbol;
}

}

Encoded<ModuleMatrix> EncodePDF417(std::string_view text, const Pdf417Settings& settings)
{
    if (text.size() > longestText) return BarcodeError::TextTooLong;
    Codewords words{0}; // their count
    words.reserve(mostWords);
    CompactPdf417(text, words);
    const int data = int(words.size());
    if (data > mostDataWords) return BarcodeError::TextTooLong;

    const int wanted = settings.errorLevel == -1 ? UsualLevel(data) : settings.errorLevel;
    const Shape shape = ShapeFor(data + CheckWordsOf(std::clamp(wanted, 0, LevelWithin(mostWords - data))), settings);
    const int level = LevelWithin(shape.rows * shape.columns - data);
    constexpr std::uint16_t pad = 900;
    words.resize(shape.rows * shape.columns - CheckWordsOf(level), pad);
    words[0] = std::uint16_t(words.size());
    Protect(words, level);
    return Modules(words, shape, level);
}

}
