#include "grid/TextRuler.h"
#include <algorithm>
#include <cmath>

constexpr char16_t known = 0x250; // all of the Latin alphabet

TextRuler::Letters::Letters(const QFont& font)
    : font(font), metrics(font), height(int(std::ceil(metrics.height()))), widths(known)
{
    for (char16_t letter = ' '; letter < known; ++letter)
        widths[letter] = float(metrics.horizontalAdvance(QChar(letter)));
}

QSize TextRuler::Size(const QFont& font, const QString& text)
{
    auto found = std::find_if(fonts.begin(), fonts.end(), [&](auto& letters) { return letters->font == font; });
    if (found == fonts.end()) {
        if (fonts.size() > 4) fonts.pop_back();
        found = fonts.insert(fonts.begin(), std::make_unique<Letters>(font));
    }
    const Letters& letters = **found;
    float width = 0;
    for (const QChar letter : text) {
        if (letter.unicode() >= known) {
            width = float(letters.metrics.horizontalAdvance(text));
            break;
        }
        width += letters.widths[letter.unicode()];
    }
    return {int(std::ceil(width)), letters.height};
}
