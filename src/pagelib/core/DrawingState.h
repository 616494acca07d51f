#pragma once
#include "pagelib/barcode/symbols/SymbolSettings.h"
#include "pagelib/base/CodePage.h"
#include "pagelib/charts/ChartProperties.h"
#include "pagelib/core/richtext/RtfFormats.h"

namespace tyx {

enum ObjectFlag : std::uint32_t { NotViewable = 1, NotPrintable = 2, NotStreamable = 4, Shadowed = 8 };

// Hosts and files may give any value to these: whoever reads them has a default for the unknown ones.
enum class BkgMode : std::uint8_t { Solid, Transparent, GradientLine, GradientRect, GradientEllipse };
enum class Alignment : std::uint8_t { Left, Right, Center, Justified, JustifiedToTheEnd = 5 };
enum class AutoBreak : std::uint8_t { On, Off, NoLimits, Full };

constexpr bool BreaksPages(AutoBreak mode) { return mode == AutoBreak::On || mode == AutoBreak::Full; }

struct Pen {
    int size = 3000;        // 0: no outline
    std::uint8_t style = 0; // a PenStyle
    Color color = black;
};

struct Fill {
    static constexpr std::int8_t noHatch = -1;

    BkgMode mode = BkgMode::Transparent;
    Color color = white;
    std::int8_t hatchStyle = noHatch; // or a HatchStyle
    Color hatchColor = black;

    bool IsGradient() const { return mode >= BkgMode::GradientLine && mode <= BkgMode::GradientEllipse; }
};

struct Gradient {
    static constexpr std::uint8_t twoColors = 0x80;

    Color startColor = white, middleColor = white, endColor = black;
    std::uint8_t middle = twoColors | 50; // and the place of the middle colour, in percent
    std::int16_t rotation = 0;
};

enum PictureFlag : std::uint16_t {
    Cache = 0x0002,
    BestFit = 0x0010,
    EmbedInDoc = 0x0020,
    X2YResolution = 0x0080,
    Scale2Gray = 0x0200,
    Scale2GrayFloat = 0x0400,
    KeepAspect = 0x2000,
    DrawExact = 0x8000,
};

struct PictureSettings {
    static constexpr std::uint8_t byFileName = 255;

    int page = 1;
    std::uint8_t type = byFileName;
    std::uint16_t flags = Cache | EmbedInDoc | KeepAspect;
    std::uint16_t defaultDpiX = 96, defaultDpiY = 96;
};

struct PictureExportSettings {
    int jpegOptions = 0, tiffOptions = 0, gifOptions = 0, bmpOptions = 0, pnmOptions = 0;
    int colorDepth = 24, dither = 0;
};

struct BarcodeSettings {
    std::uint8_t mainTextParms = 0, addTextParms = 0, alignment = 0;
    bool autoChecksum = true;
    int thinBar = 0, thickBar = 0;
};

struct BookmarkSettings {
    int destination = 1;
    Rect area; // may hold position codes
    double zoom = 0;
    int style = 0;
    Color color = black;
};

/// What a new object takes from its document. A copy is a set that the host stores, or what a text puts back after
/// its embedded flags.
struct DrawingState {
    std::uint32_t flags = 0; // of ObjectFlag
    Pen pen;
    Fill fill;
    Gradient gradient;
    int cornerRadius = 0;

    std::string fontName = "Arial"; // changed by SetFontName
    std::int16_t fontSize = 10;     // points
    bool bold = false, underline = false, italic = false, strikeOut = false;
    std::uint8_t charset = defaultCharset, charsetBeforeSymbols = defaultCharset;
    Alignment alignment = Alignment::Left; // changed by SetAlignment
    Color textColor = black;
    std::int16_t rotation = 0;
    int charPlacement = 0; // a fixed pitch, or 0
    AutoBreak autoBreak = AutoBreak::On;
    RtfParaFormat paragraph;

    PictureSettings picture;
    PictureExportSettings pictureExport;
    BarcodeSettings barcode;
    int bar2DAlignment = 0;
    DataMatrixSettings dataMatrix;
    Pdf417Settings pdf417;
    AztecSettings aztec;
    ChartProperties chart;
    BookmarkSettings bookmark;

    void SetFontName(std::string_view name); // a symbol font brings its own character set, for as long as it is set
    void SetAlignment(Alignment value);      // of the paragraphs of rich text too
};

/// Texts and gradients only turn by quarters: 1000 and -900 both give 900.
constexpr std::int16_t QuarterTurns(int angle)
{
    return std::int16_t(std::max(angle % 3600, -(angle % 3600)) / 900 * 900);
}

}
