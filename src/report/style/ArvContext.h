#pragma once
#include "report/style/Looks.h"
#include "report/style/Position.h"

/// The drawing style: what the next object of a document looks like. Lengths are in the document's unit.
struct CArvContext {
    enum Border { LeftBorder = 1, RightBorder = 2, TopBorder = 4, BottomBorder = 8, AllBorders = 15 };

    ReportFont font{"Arial", 9};
    bool fitFontSize = false; // a text that is too large for its place gets a smaller font
    int rotation = 0;         // in tenths of a degree against the clock
    int penSize = 1, penStyle = Stroke::Solid;
    ColorRef penColor = 0;
    int hatchStyle = -1;
    ColorRef hatchColor = 0;
    Backdrop background;
    char align = 'L';         // 'C', 'R'; 'J' is drawn as 'L'
    char verticalAlign = 'C'; // 'T', 'B'
    int borders = 0;
    QSize borderSpacing{8, 8}, spacing{10, 0}; // around a text with a frame, and without
    int pictureAdjust = ADJUST_PICTURE_ALL;
    int cursorMode = CURSOR_RIGHTTOP;
    PageMargins margins; // of the pages to come
    QString section;

    /// Takes a style text such as "[N R 'Arial Narrow' B S 8]", and tells whether it is meant for one text only.
    ///
    ///     'name'  S n  B  I  U  RGB r g b    font, points, bold, italic, underline, colour
    ///     L  CE  R    TOP  VCE               alignment
    ///     BORDER  NOBORDER    N              a frame or none; for this text only
    ///
    /// Other words and the brackets are ignored. A text that names a font has no effect or colour but those it gives.
    bool Apply(QStringView styleText);
};

/// A text with the style that it is written in. What comes from the database is given apart from its style, because a
/// name may begin with a bracket:
///
///     RdiWrite(doc, x, y, FREE, FREE, "[N B]Résultats");
///     RdiWrite(doc, x, y, FREE, FREE, {"N R", club});
struct StyledText {
    StyledText(QString style, QString text) : style(std::move(style)), text(std::move(text)) {}
    StyledText(const QString& withBlock); // a leading "[...]" is the style
    StyledText(const char* withBlock) : StyledText(QString(withBlock)) {}

    QString style, text;
};

/// Applies a style text, and takes it back at its own end when that was meant for one text only.
class StyleScope {
public:
    StyleScope(CArvContext& style, QStringView styleText);
    StyleScope(const StyleScope&) = delete;
    ~StyleScope();

private:
    CArvContext& style;
    std::optional<CArvContext> before;
};
