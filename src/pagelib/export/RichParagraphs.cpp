#include "pagelib/export/RichParagraphs.h"
#include "pagelib/export/Markup.h"

namespace tyx {

namespace {

RichParagraph BeganBy(const RtfLine& line, bool isFirstOfText)
{
    RichParagraph paragraph{line.paragraph};
    if (isFirstOfText) paragraph.format.spaceBefore = 0;
    if (!line.isFirst) paragraph.format.firstIndent = 0;
    return paragraph;
}

void AddLineEnd(RichParagraph& paragraph, const RtfLine& line, const RtfLine& next)
{
    const RtfCharFormat* format = paragraph.items.back().format;
    if (line.end == RtfLine::LineBreak) paragraph.items.push_back({RichItem::LineBreak, format});
    else paragraph.items.push_back({RichItem::Wrap, format, line.hidesLastSpaces || next.hidesFirstSpaces ? " " : ""});
}

void AddLine(RichParagraph& paragraph, const RtfLine& line, int dpi)
{
    const auto toDocument = [dpi](int length) { return Rescaled(length, unitsPerInch, dpi); };
    std::vector<RichItem>& items = paragraph.items;
    if (line.pieces.empty()) items.push_back({RichItem::Run, &line.firstFormat});
    for (const RtfPiece& piece : line.pieces) {
        const int end = Plus(line.indent, std::int64_t(piece.x) + piece.width);
        if (piece.text.empty())
            items.push_back({RichItem::Tab, &piece.format, {}, toDocument(end), toDocument(piece.width)});
        else items.push_back({RichItem::Run, &piece.format, MarkupText(piece.text, piece.font)});
    }
    paragraph.lineHeight = std::max({paragraph.lineHeight, toDocument(line.height), line.paragraph.lineSpacing});
}

}

std::vector<RichParagraph> ParagraphsOf(const RtfBlock& block, int dpi)
{
    std::vector<RichParagraph> paragraphs;
    const RtfLine* before = nullptr;
    for (const RtfLine& line : block.GetLines()) {
        if (!before || line.isFirst) paragraphs.push_back(BeganBy(line, !before));
        else AddLineEnd(paragraphs.back(), *before, line);
        AddLine(paragraphs.back(), line, dpi);
        before = &line;
    }
    return paragraphs;
}

Alignment AlignmentOf(const RtfParaFormat& format)
{
    switch (format.alignment) {
    case RtfCode::AlignRight: return Alignment::Right;
    case RtfCode::Centre: return Alignment::Center;
    case RtfCode::Justify: return Alignment::Justified;
    default: return Alignment::Left;
    }
}

std::uint8_t AttributesOf(const RtfCharFormat& format)
{
    return (format.bold ? TextFont::Bold : 0) | (format.italic ? TextFont::Italic : 0) |
           (format.underline ? TextFont::Underline : 0) | (format.strike ? TextFont::StrikeOut : 0);
}

}
