#include "pagelib/core/richtext/RtfBlock.h"

namespace tyx {

static constexpr int slack = 5; // so that what was measured still fits when it is drawn

RtfBlock::RtfBlock(const RtfCursor& start, const Room& room, PageBreaks pageBreaks)
    : room(room), breaker(room.size.width, room.dpi), stops{{start, 0}}
{
    for (RtfCursor cursor = start; !cursor.IsAtEnd();) {
        RtfLine line = breaker.TakeLine(cursor);
        const bool endsPage = line.end == RtfLine::PageBreak && pageBreaks == PageBreaks::EndTheBlock;
        if (lines.empty()) {
            leading = line.isFirst ? line.firstFont.externalLeading : 0;
            padding = room.isFramed ? line.firstFont.internalLeading : 0;
            stops[0].y = line.isFirst ? Plus(leading, padding) : 0;
        } else if (endsPage && line.pieces.empty()) { // it needs no room of its own
            stops.back().cursor = cursor;
            break;
        }
        const int limit = Plus(room.size.height, std::int64_t(slack) + leading - padding);
        if (!Place(line, cursor, limit)) {
            next = std::move(line);
            break;
        }
        if (endsPage) break;
    }
}

// A line that fits only without the space that it wants below it is the last.
bool RtfBlock::Place(RtfLine line, const RtfCursor& after, int limit)
{
    const RtfParaFormat& paragraph = line.paragraph;
    const bool isSpaced = line.isFirst && !lines.empty();
    line.top = Plus(stops.back().y, isSpaced ? breaker.ToLayout(paragraph.spaceBefore) : 0);
    if (stops.back().isFull || Plus(line.top, line.height) > limit) return false;

    const int spaced = Plus(line.top, std::max(line.height, breaker.ToLayout(paragraph.lineSpacing)));
    const int wanted = Plus(spaced, line.end == RtfLine::ParagraphEnd ? breaker.ToLayout(paragraph.spaceAfter) : 0);
    stops.push_back({after,
        wanted <= limit   ? wanted
        : spaced <= limit ? spaced
                          : Plus(line.top, line.height),
        wanted > limit});
    lines.push_back(std::move(line));
    return true;
}

// A negative space leads back up: the last stop need not be the lowest place.
int RtfBlock::GetHeight() const
{
    if (lines.empty()) return 0;
    int lowest = std::ranges::max_element(stops, {}, &Stop::y)->y;
    for (const RtfLine& line : lines) lowest = std::max(lowest, Plus(line.top, line.height));
    return Plus(lowest, std::int64_t(padding) - leading);
}

// ---- Keeping

std::size_t RtfBlock::ParagraphStart(std::size_t line) const
{
    while (line > 0 && !(line < lines.size() ? lines[line] : *next).isFirst) --line;
    return line;
}

bool RtfBlock::BreaksBadly() const
{
    const RtfLine& last = lines.back();
    if (next->isFirst) return last.paragraph.keepNext;
    const bool leavesOneLine = last.isFirst || next->end != RtfLine::Wrapped;
    return next->paragraph.keepLines || (next->paragraph.widowControl && leavesOneLine);
}

void RtfBlock::KeepTogether(int nextHeight, bool mayEmpty)
{
    if (!next || lines.empty() || !BreaksBadly()) return;
    const std::size_t paragraph = ParagraphStart(lines.size());
    std::size_t chain = paragraph;
    while (chain > 0 && lines[chain - 1].paragraph.keepNext) chain = ParagraphStart(chain - 1);

    for (const std::size_t line : {chain, paragraph}) {
        const bool gainsRoom = line > 0 || (mayEmpty && Plus(room.size.height, slack) < nextHeight);
        if (!gainsRoom || Minus(stops.back().y, stops[line].y) >= Plus(nextHeight, slack)) continue;
        lines.resize(line);
        stops.erase(stops.begin() + line + 1, stops.end());
        return;
    }
}

}
