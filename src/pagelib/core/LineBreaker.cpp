#include "pagelib/core/LineBreaker.h"
#include "pagelib/base/Geometry.h"
#include <optional>

namespace tyx {

namespace {

bool EndsWord(std::string_view text, std::size_t at)
{
    return at == text.size() || text[at] == ' ' || text[at] == '\n';
}

}

LineBreaker::Line LineBreaker::TakeLine(std::string_view& text, bool fillLine) const
{
    const std::size_t length = LengthOfLine(text, fillLine);
    const Line::End end = length == text.size()  ? Line::EndOfText
                          : text[length] == '\n' ? Line::LineFeed
                                                 : Line::Wrapped;
    const Line line{text.substr(0, length), end};
    text.remove_prefix(length + (end != Line::EndOfText && EndsWord(text, length)));
    return line;
}

std::size_t LineBreaker::LengthOfLine(std::string_view text, bool fillLine) const
{
    std::optional<std::size_t> wholeWords;
    std::size_t characters = 1;
    std::int64_t designWidth = 0;
    for (std::size_t length = 0;; ++length) {
        const int taken = WidthOf(text.substr(0, length), designWidth);
        const bool fits = length == 0 || taken <= width;
        if (fits && length > 0) characters = length;
        if (EndsWord(text, length)) {
            if (!fits) break;
            if (length == text.size() || text[length] == '\n') return length;
            wholeWords = length;
        }
        // The ink of an italic letter may reach further than that of the next, but not by a whole em.
        if (!fits && Minus(taken, width) > font.GetEmHeight()) break;
        designWidth += font.GetDesignWidth(text.substr(length, 1));
    }
    return wholeWords && !fillLine ? *wholeWords : characters;
}

int LineBreaker::WidthOf(std::string_view run) const { return WidthOf(run, font.GetDesignWidth(run)); }

int LineBreaker::WidthOf(std::string_view run, std::int64_t designWidth) const
{
    if (pitch != 0) return Truncated(pitch * double(run.size()));
    const int advance = font.Scale(designWidth);
    if (!font.GetRequest().italic || run.empty() || run.back() == ' ') return advance;
    return Minus(advance, font.GetCharABCWidths(run.back()).c);
}

}
