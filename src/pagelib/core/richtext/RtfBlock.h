#pragma once
#include "pagelib/core/richtext/RtfLineBreaker.h"

namespace tyx {

/// Lines of rich text, one below the other, as many as a rectangle holds. Lengths are those of the layout's resolution.
class RtfBlock {
public:
    struct Room {
        Size size;
        int dpi;
        bool isFramed; // the lines keep clear of the frame, above and below
    };
    enum class PageBreaks { EndTheLine, EndTheBlock };

    RtfBlock(const RtfCursor& start, const Room& room, PageBreaks pageBreaks);

    /// Gives back the last lines where a paragraph asks not to be parted from them, if they can then stand together on
    /// the next page. It gives back all of them only if it may, and for a page with more room.
    void KeepTogether(int nextHeight, bool mayEmpty);

    const std::vector<RtfLine>& GetLines() const { return lines; }
    int GetDpi() const { return room.dpi; }
    const RtfCursor& GetStop() const { return stops.back().cursor; }
    int GetHeight() const; // that a room needs for these lines

private:
    struct Stop {
        RtfCursor cursor;
        int y;
        bool isFull = false;
    };
    bool Place(RtfLine line, const RtfCursor& after, int limit);
    std::size_t ParagraphStart(std::size_t line) const;
    bool BreaksBadly() const;

    const Room room;
    RtfLineBreaker breaker;
    std::vector<RtfLine> lines;
    std::vector<Stop> stops;     // before each line, and after the last
    std::optional<RtfLine> next; // which did not fit
    int leading = 0, padding = 0;
};

}
