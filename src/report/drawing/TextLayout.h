#pragma once
#include "report/style/Looks.h"
#include "report/style/Units.h"
#include <QTransform>
#include <QVarLengthArray>

class Typeface;

/// A font at a size in pixels of the page, with which texts are measured and set.
struct TextLook {
    static constexpr int largest = 2000;
    TextLook(const ReportFont& font, int pixels);

    double Width(QStringView line) const;
    int Ascent() const;
    int LineHeight() const;
    QSize Extent(const QString& text) const; // of its lines as they are; an empty text has no height

    const Typeface* face;
    int pixels;
    ColorRef color;
    bool underline, strikeOut;
};

enum class LineBreaks {
    None,        // one line, which may be aligned vertically
    AtLineFeeds, // from the top
    AtWords,     // also where the room ends
};

/// A text that is laid out: whoever draws it decides nothing more.
struct PlacedText {
    PlacedText(const QString& text, const TextLook& look, const PageRect& room, int alignment, LineBreaks breaks,
        int rotation = 0);

    PageRect Block() const;                   // around the lines, before they are turned
    QVarLengthArray<QRectF, 2> Rules() const; // under and through the lines
    QTransform Turn() const;                  // about the middle of the room, for the lines and the rules

    struct Line {
        QString text;
        QPointF start; // on the baseline
        double width;
    };
    QVarLengthArray<Line, 1> lines;
    TextLook look;
    PageRect room;
    int alignment, rotation;
    bool overflows = false; // it has to be clipped to the room
};

/// The upright rectangle that holds a turned one.
QSize TurnedExtent(QSize extent, int rotation);

/// That font size, or the largest below it with which a text fits; 2 when none does.
int LargestFitting(int size, auto fits)
{
    size = std::min(size, TextLook::largest);
    while (size > 2 && !fits(size)) --size;
    return size;
}
