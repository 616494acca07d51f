#pragma once
#include "pagelib/core/richtext/RtfTokens.h"
#include "pagelib/core/TextFont.h"
#include "pagelib/devices/fonts/DalFont.h"

namespace tyx {

/// A text in one format, or the gap of a tab. Lengths are those of the layout's resolution.
struct RtfPiece {
    std::string_view text; // in the tokens; empty for a tab
    RtfCharFormat format;
    TextFont font; // smaller for a subscript or a superscript
    std::shared_ptr<const DalFont> layoutFont;
    int drop = 0; // of its baseline
    int x = 0, width = 0;
};

struct RtfLine {
    enum End { Wrapped, LineBreak, ParagraphEnd, PageBreak, TextEnd };

    std::vector<RtfPiece> pieces;
    RtfParaFormat paragraph;
    bool isFirst = true; // of its paragraph
    End end = TextEnd;
    int indent = 0, room = 0; // where its pieces count from, and how wide they may be together
    int height = 0, ascent = 0;
    RtfCharFormat firstFormat;
    TextMetrics firstFont;
    bool hidesFirstSpaces = false, hidesLastSpaces = false;
    int top = 0; // once it is placed

    int GetWidth() const { return pieces.empty() ? 0 : Plus(pieces.back().x, pieces.back().width); }
};

/// A place between two lines of a token stream, with all that holds there.
struct RtfCursor {
    explicit RtfCursor(std::string_view tokens) : walker(tokens) {}

    bool IsAtEnd() const;                                 // only formats are left
    std::string TokensUpTo(const RtfCursor& later) const; // as a stream of their own

    RtfTokenWalker walker;
    std::string_view run; // what is left of the text that the walker has just passed
    RtfFormat format;
    bool isFirstLine = true;
};

/// Breaks rich text into the lines of one width, as a device of the given resolution would measure them.
class RtfLineBreaker {
public:
    RtfLineBreaker(int width, int dpi) : width(width), dpi(dpi) {}
    RtfLine TakeLine(RtfCursor& cursor);
    int ToLayout(int length) const { return Rescaled(length, dpi, unitsPerInch); }

private:
    RtfToken NextContent(RtfCursor& cursor) const;
    void Begin(RtfLine& line, const RtfCursor& cursor);
    RtfPiece PieceIn(const RtfCharFormat& format);
    int RestOfWord(const RtfCursor& cursor, int room);
    void Add(RtfLine& line, RtfPiece piece);
    bool TakeWords(RtfLine& line, RtfCursor& cursor); // both: false when the line is full
    bool TakeTab(RtfLine& line, const RtfCursor& cursor);

    const int width, dpi;
    TextFont fullFont; // the last one, before it was made smaller
    std::shared_ptr<const DalFont> fullLayoutFont;
};

}
