#include "pagelib/core/richtext/RtfLineBreaker.h"
#include "pagelib/devices/fonts/DalFontManager.h"

namespace tyx {

// ---- The cursor

bool RtfCursor::IsAtEnd() const
{
    if (!run.empty()) return false;
    RtfFormat unused;
    RtfTokenWalker ahead = walker;
    RtfToken token = ahead.Next();
    while (ApplyFormatCode(token, unused) || token.code == RtfCode::Continued) token = ahead.Next();
    return !token;
}

std::string RtfCursor::TokensUpTo(const RtfCursor& later) const
{
    const auto placeOf = [](const RtfCursor& cursor) {
        return cursor.run.empty() ? cursor.walker.GetRest().data() : cursor.run.data();
    };
    RtfTokenWriter out;
    if (format.character.size >= 0) { // else nothing came before
        out.PutParagraphFormat(format.paragraph);
        out.PutCharFormat(format.character);
    }
    if (!isFirstLine) out.Put({RtfCode::Continued});
    if (!run.empty()) {
        out.Put({RtfCode::Text});
        out.bytes.pop_back(); // its zero
    }
    out.bytes.append(placeOf(*this), placeOf(later));
    if (!later.run.empty()) {
        out.bytes += '\0';
        out.Put({RtfCode::Continued});
    }
    out.Put({RtfCode::End});
    return std::move(out.bytes);
}

// ---- Lines

static void DropEndingSpaces(RtfLine& line)
{
    while (!line.pieces.empty() && line.pieces.back().text.ends_with(' ')) {
        line.hidesLastSpaces = true;
        RtfPiece& last = line.pieces.back();
        last.text = last.text.substr(0, last.text.find_last_not_of(' ') + 1);
        last.width = last.layoutFont->GetTextExtent(last.text);
        if (last.text.empty()) line.pieces.pop_back();
    }
}

RtfToken RtfLineBreaker::NextContent(RtfCursor& cursor) const
{
    if (!cursor.run.empty()) return {RtfCode::Text};
    RtfToken token = cursor.walker.Next();
    while (ApplyFormatCode(token, cursor.format)) token = cursor.walker.Next();
    if (token.code == RtfCode::Text) cursor.run = token.bytes;
    return token;
}

RtfLine RtfLineBreaker::TakeLine(RtfCursor& cursor)
{
    RtfLine line;
    RtfToken token = NextContent(cursor);
    for (; token.code == RtfCode::Continued; token = NextContent(cursor)) cursor.isFirstLine = false;
    Begin(line, cursor);

    for (;; token = NextContent(cursor)) {
        if (token.code == RtfCode::Text && TakeWords(line, cursor)) continue;
        if (token.code == RtfCode::Tab && TakeTab(line, cursor)) continue;
        break;
    }
    switch (token.code) {
    case RtfCode::Text:
    case RtfCode::Continued: line.end = RtfLine::Wrapped; break;
    case RtfCode::Tab:
    case RtfCode::ParagraphEnd: line.end = RtfLine::ParagraphEnd; break;
    case RtfCode::LineBreak: line.end = RtfLine::LineBreak; break;
    case RtfCode::PageBreak: line.end = RtfLine::PageBreak; break;
    default: line.end = RtfLine::TextEnd;
    }
    cursor.isFirstLine = line.end != RtfLine::Wrapped && line.end != RtfLine::LineBreak;
    if (line.pieces.empty()) line.height = Plus(line.firstFont.height, line.firstFont.externalLeading);
    if (line.end == RtfLine::Wrapped || line.paragraph.alignment != RtfCode::AlignLeft) DropEndingSpaces(line);
    return line;
}

void RtfLineBreaker::Begin(RtfLine& line, const RtfCursor& cursor)
{
    constexpr int narrowest = 1000;
    const RtfParaFormat& paragraph = line.paragraph = cursor.format.paragraph;
    line.isFirst = cursor.isFirstLine;
    line.indent = Plus(ToLayout(paragraph.leftIndent), line.isFirst ? ToLayout(paragraph.firstIndent) : 0);
    line.room =
        std::max({Minus(width, std::int64_t(line.indent) + ToLayout(paragraph.rightIndent)), ToLayout(narrowest)});
    PieceIn(line.firstFormat = cursor.format.character);
    line.firstFont = fullLayoutFont->GetTextMetrics();
}

RtfPiece RtfLineBreaker::PieceIn(const RtfCharFormat& format)
{
    const int attributes = (format.bold ? TextFont::Bold : 0) | (format.italic ? TextFont::Italic : 0) |
                           (format.strike ? TextFont::StrikeOut : 0); // an underline is drawn for the whole line
    const TextFont font{format.fontName, format.GetSize(), std::uint8_t(attributes), 0, std::uint8_t(format.charset)};
    if (!fullLayoutFont || font != fullFont) {
        fullFont = font;
        fullLayoutFont = DalFontManager::Instance().GetFont(font.ToLogFont(dpi));
    }
    RtfPiece piece{{}, format, font, fullLayoutFont};
    if (format.position == RtfCode::NormalPosition) return piece;

    // Small characters stay within the height of the line.
    const bool isBelow = format.position == RtfCode::Subscript;
    const DalFont::Details& details = fullLayoutFont->GetDetails();
    piece.font.size = std::max(MulDiv(isBelow ? details.subscriptYSize : details.superscriptYSize, 72, dpi), 1);
    piece.layoutFont = DalFontManager::Instance().GetFont(piece.font.ToLogFont(dpi));
    const TextMetrics &full = fullLayoutFont->GetTextMetrics(), &small = piece.layoutFont->GetTextMetrics();
    piece.drop = isBelow ? std::min(details.subscriptYOffset, Minus(full.descent, small.descent))
                         : std::max(Minus(0, details.superscriptYOffset), Minus(small.ascent, full.ascent));
    return piece;
}

// A word goes on where only the character set changes. One that no line holds may break there.
int RtfLineBreaker::RestOfWord(const RtfCursor& cursor, int room)
{
    RtfTokenWalker walker = cursor.walker;
    RtfCharFormat format = cursor.format.character;
    int width = 0;
    for (int tokensLeft = 30; tokensLeft > 0; --tokensLeft) { // more than any real word has
        const RtfToken token = walker.Next();
        if (token.code == RtfCode::Text) {
            const std::size_t end = std::min(token.bytes.find(' '), token.bytes.size());
            if (end > 0) width = Plus(width, PieceIn(format).layoutFont->GetTextExtent(token.bytes.substr(0, end + 1)));
            if (end < token.bytes.size()) break;
        } else if (token.code == RtfCode::Charset) format.charset = token.value;
        else if (token.code != RtfCode::SelectFont) break;
    }
    return width < room ? width : 0;
}

void RtfLineBreaker::Add(RtfLine& line, RtfPiece piece)
{
    const TextMetrics& metrics = fullLayoutFont->GetTextMetrics();
    line.height = std::max(line.height, Plus(metrics.height, metrics.externalLeading));
    line.ascent = std::max(line.ascent, metrics.ascent);
    piece.x = line.GetWidth();
    line.pieces.push_back(std::move(piece));
}

bool RtfLineBreaker::TakeWords(RtfLine& line, RtfCursor& cursor)
{
    std::string_view& run = cursor.run;
    if (line.pieces.empty() && !line.isFirst && run.starts_with(' ')) {
        run.remove_prefix(std::min(run.find_first_not_of(' '), run.size()));
        line.hidesFirstSpaces = true;
    }
    if (run.empty()) return true;

    const int rest = run.ends_with(' ') ? 0 : RestOfWord(cursor, line.room);
    RtfPiece piece = PieceIn(cursor.format.character);
    const DalFont& font = *piece.layoutFont;
    const int free = Minus(line.room, line.GetWidth());
    std::size_t fitting = 0, wholeWords = 0; // a word fits with the space behind it
    for (std::int64_t measured = 0; fitting < run.size();) {
        measured += font.GetDesignWidth(run.substr(fitting, 1));
        if (font.Scale(measured) >= free) break;
        if (run[fitting++] == ' ' || (fitting == run.size() && font.Scale(measured) < Minus(free, rest)))
            wholeWords = fitting;
    }
    const std::size_t taken = wholeWords || !line.pieces.empty() ? wholeWords : std::max<std::size_t>(fitting, 1);
    if (taken == 0) return false;
    piece.text = run.substr(0, taken);
    piece.width = font.GetTextExtent(piece.text);
    Add(line, std::move(piece));
    run.remove_prefix(taken);
    return run.empty();
}

bool RtfLineBreaker::TakeTab(RtfLine& line, const RtfCursor& cursor)
{
    constexpr int leastStep = 3000; // to a default stop
    const std::vector<int>& stops = line.paragraph.tabs;
    const std::int64_t here = std::int64_t(line.indent) + line.GetWidth();
    std::int64_t target = 0;
    if (const auto stop = std::ranges::find_if(stops, [&](int at) { return ToLayout(at) >= here; });
        stop != stops.end())
        target = ToLayout(*stop) + 1;
    else {
        const int given = ToLayout(line.paragraph.defaultTab),
                  step = given > 0 ? given : ToLayout(RtfParaFormat::usualTab);
        target = (here / step + 1) * step;
        if (target - here < ToLayout(leastStep)) target += step;
    }
    if (target - line.indent >= line.room) return false;
    RtfPiece gap = PieceIn(cursor.format.character);
    gap.width = Saturated(target - here);
    Add(line, std::move(gap));
    return true;
}

}
