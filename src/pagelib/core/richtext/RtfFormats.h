#pragma once
#include "pagelib/base/CodePage.h"
#include "pagelib/base/Geometry.h"
#include <map>
#include <vector>

namespace tyx {

/// The items of a token stream. Native files hold these numbers.
enum class RtfCode : std::uint16_t {
    ParagraphEnd = 28,
    PageBreak = 30,
    LineBreak = 32,
    Tab = 37,

    Bold = 57,
    Subscript = 61,
    NormalPosition = 62,
    FontName = 66,
    FontSize = 67,
    Italic = 68,
    Strike = 75,
    Underline = 76,
    Superscript = 82,
    TextColor = 84,
    Background = 85,
    Charset = 440,
    SelectFont = 30001, // the character format is complete

    Keep = 96,
    NoKeep,
    WidowControl,
    NoWidowControl,
    KeepNext,
    NoKeepNext,
    AlignLeft = 106,
    AlignRight,
    Justify,
    Centre,
    FirstIndent,
    LeftIndent,
    RightIndent,
    SpaceBefore,
    SpaceAfter,
    LineSpacing,
    TabStops = 120,
    DefaultTab = 253,

    End = 30000,
    Text = 30002,
    Continued = 30003, // the paragraph began on an earlier page; before the end, it goes on on a later one
};

struct RtfCharFormat {
    static constexpr int usualSize = 12;
    static constexpr Color automatic = 0x80000000;

    std::string fontName{};
    int charset = defaultCharset;
    int size = -1; // points; not set
    std::uint8_t bold = 0, italic = 0, underline = 0, strike = 0;
    RtfCode position = RtfCode::NormalPosition;
    Color textColor = black, background = white; // white is none

    int GetSize() const { return size < 0 ? usualSize : size; }
    Color GetTextColor() const { return textColor & automatic ? black : textColor; }
    Color GetBackground() const { return background & automatic ? white : background; }
};

/// Lengths are the document's.
struct RtfParaFormat {
    static constexpr int usualTab = 125000;

    RtfCode alignment = RtfCode::AlignLeft;
    int firstIndent = 0, leftIndent = 0, rightIndent = 0;
    int spaceBefore = 0, spaceAfter = 0, lineSpacing = 0; // the last is the least height of a line
    bool keepLines = false, keepNext = false, widowControl = false;
    int defaultTab = usualTab;
    std::vector<int> tabs{}; // ascending, each once

    void AddTab(int position); // up to a number that no real text reaches
    bool operator==(const RtfParaFormat&) const = default;
};

struct RtfFormat {
    RtfCharFormat character;
    RtfParaFormat paragraph;
};

/// A paragraph's measures and switches, with their codes and their control words.
struct RtfMeasure {
    RtfCode code;
    int RtfParaFormat::* member;
    std::string_view word;
};
inline constexpr RtfMeasure rtfMeasures[] = {{RtfCode::FirstIndent, &RtfParaFormat::firstIndent, "fi"},
    {RtfCode::LeftIndent, &RtfParaFormat::leftIndent, "li"},
    {RtfCode::RightIndent, &RtfParaFormat::rightIndent, "ri"},
    {RtfCode::SpaceBefore, &RtfParaFormat::spaceBefore, "sb"},
    {RtfCode::SpaceAfter, &RtfParaFormat::spaceAfter, "sa"},
    {RtfCode::LineSpacing, &RtfParaFormat::lineSpacing, "sl"}};

struct RtfSwitch {
    RtfCode on, off;
    bool RtfParaFormat::* member;
    std::string_view word; // "no" before it switches off
};
inline constexpr RtfSwitch rtfSwitches[] = {{RtfCode::Keep, RtfCode::NoKeep, &RtfParaFormat::keepLines, "keep"},
    {RtfCode::KeepNext, RtfCode::NoKeepNext, &RtfParaFormat::keepNext, "keepn"},
    {RtfCode::WidowControl, RtfCode::NoWidowControl, &RtfParaFormat::widowControl, "widctlpar"}};

struct RtfAttribute {
    RtfCode code;
    std::uint8_t RtfCharFormat::* member;
    std::string_view word;
};
inline constexpr RtfAttribute rtfAttributes[] = {{RtfCode::Bold, &RtfCharFormat::bold, "b"},
    {RtfCode::Italic, &RtfCharFormat::italic, "i"},
    {RtfCode::Underline, &RtfCharFormat::underline, "ul"},
    {RtfCode::Strike, &RtfCharFormat::strike, "strike"}};

/// The control words that are a code and no more.
struct RtfWord {
    RtfCode code;
    std::string_view word;
};
inline constexpr RtfWord rtfWords[] = {{RtfCode::Subscript, "sub"},
    {RtfCode::NormalPosition, "nosupersub"},
    {RtfCode::Superscript, "super"},
    {RtfCode::AlignLeft, "ql"},
    {RtfCode::AlignRight, "qr"},
    {RtfCode::Justify, "qj"},
    {RtfCode::Centre, "qc"}};

constexpr double twipsPerUnit = 0.005669291338582677;
inline int FromTwips(int twips) { return Truncated(twips / twipsPerUnit); }

struct RtfFont {
    std::string name;
    int charset = defaultCharset;
    bool operator==(const RtfFont&) const = default;
};

/// Fonts and colours by their numbers.
struct RtfTables {
    std::map<int, RtfFont> fonts;
    std::map<int, Color> colors;

    static RtfTables OfNewDocument();
};

}
