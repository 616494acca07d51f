#pragma once
#include "report/Rdi.h"
#include <span>

/// What reports put on a page, each thing within the place that it is given. Places are in tenths of a millimetre.

/// The lines of a cell.
struct CellLines {
    QStringList lines{};
    QString broken{}; // one text, which was broken into them; empty: each is a text of its own
};
int LineCount(std::span<const CellLines> cells); // of the highest; 1 at least

/// The font of a band, from a style text with or without brackets.
struct BandFont {
    BandFont(const QString& style = {});
    BandFont Bold(bool on = true) const;
    BandFont Unframed() const;
    BandFont Resized(int points) const; // by so many
    int Height() const;                 // of a line
    int Width(const QString& text) const;

    /// One line when that reads well in the width, though a little smaller; else a crew name by name, another text word
    /// by word.
    CellLines Lines(const QString& text, int width, bool mayShrink = true) const;

    /// For what has one size on a whole sheet: the largest in which nearly all texts stand on one line, unless that is hard
    /// to read. Long ones go on below.
    BandFont ForAll(const QStringList& texts, int width) const;

    ReportFont font;
    char align;    // 'L', 'C' or 'R'
    bool isFramed; // by the word BORDER
};

char AlignOf(const QString& justification); // of a column: "", "CE", "R"

/// One line, in the middle of the height. A text that is too large shrinks.
CReportEntityLabel& WriteCell(RdiDoc doc, const PageRect& place, const BandFont& font, char align, const QString& text);

/// The same for the lines of a cell, which shrink together. The place holds `count` of them; those that the cell lacks are
/// written empty, so that the document saved as a spreadsheet keeps its columns.
void WriteCell(RdiDoc doc, const PageRect& place, BandFont font, char align, const CellLines& cell, int count);

inline constexpr ColorRef hairGrey = MakeColorRef(200, 200, 200), shadeGrey = MakeColorRef(228, 228, 228);
void DrawRule(RdiDoc doc, int left, int right, int y, ColorRef color = 0);
void DrawFrame(RdiDoc doc, const PageRect& place);
void DrawShade(RdiDoc doc, const PageRect& place);

/// As large as its proportions allow. A picture that cannot be read leaves the place empty.
void DrawLogo(RdiDoc doc, const PageRect& place, const QString& file, char align = 'C');
