#include "pagelib/core/EmbeddedFlags.h"
#include "pagelib/base/Ascii.h"
#include "pagelib/core/DocData.h"
#include "pagelib/core/NamedColors.h"
#include <charconv>

namespace tyx {

namespace {

/// Takes keywords and their arguments off a text.
struct Reader {
    std::string_view& text;
    const DocData& document;

    std::string_view Take(bool (*accepts)(char), std::size_t longest = std::string_view::npos)
    {
        const std::string_view window = text.substr(0, longest);
        const std::string_view taken(window.begin(), std::ranges::find_if_not(window, accepts));
        text.remove_prefix(taken.size());
        return taken;
    }

    bool Take(char c)
    {
        if (!text.starts_with(c)) return false;
        text.remove_prefix(1);
        return true;
    }

    void SkipSpaces()
    {
        while (Take(' ')) {}
    }

    std::string_view Word()
    {
        const std::string_view word = Take([](char c) { return IsLetter(c) || IsDigit(c); }, 127);
        SkipSpaces();
        return word;
    }

    double Decimal(std::string_view digits)
    {
        double value = 0;
        std::from_chars(digits.data(), digits.data() + digits.size(), value);
        SkipSpaces();
        return value;
    }

    int Number() { return Truncated(Decimal(Take(IsDigit, 15))); }
    int Length()
    {
        return document.ToInternal(Decimal(Take([](char c) { return IsDigit(c) || c == '.'; })));
    }

    Color Components()
    {
        const int red = Number(), green = Number(), blue = Number();
        return Rgb(red, green, blue);
    }

    Color ColorName()
    {
        const std::string_view word = Word();
        for (const auto& [name, color] : namedColors)
            if (EqualIgnoringCase(name, word)) return color;
        return black;
    }

    std::string_view FontName()
    {
        const std::string_view name = Take([](char c) { return c != '\''; });
        Take('\'');
        return name.substr(0, 127);
    }
};

struct Keyword {
    std::string_view name, longName;
    void (*apply)(DrawingState&, Reader&);
};

// clang-format off
#define KEYWORD(name, longName, effect) {name, longName, [](DrawingState& state, [[maybe_unused]] Reader& in) { state.effect; }}
// clang-format on

constexpr Keyword keywords[] = {
    KEYWORD("PS", "PenSize", pen.size = in.Length()),
    KEYWORD("PC", "PenColor", pen.color = in.ColorName()),
    KEYWORD("PRGB", "PenColorRGB", pen.color = in.Components()),
    KEYWORD("PSS", "PSSolid", pen.style = 0),
    KEYWORD("PSDA", "PSDash", pen.style = 1),
    KEYWORD("PSDO", "PSDot", pen.style = 2),
    KEYWORD("PSDADO", "PSDashDot", pen.style = 3),
    KEYWORD("PSDADODO", "PSDashDotDot", pen.style = 4),
    KEYWORD("S", "FontSize", fontSize = std::int16_t(in.Number())),
    KEYWORD("C", "Color", textColor = in.ColorName()),
    KEYWORD("RGB", "ColorRGB", textColor = in.Components()),
    KEYWORD("J", "Justified", SetAlignment(Alignment::Justified)),
    KEYWORD("R", "Right", SetAlignment(Alignment::Right)),
    KEYWORD("L", "Left", SetAlignment(Alignment::Left)),
    KEYWORD("Ce", "Center", SetAlignment(Alignment::Center)),
    KEYWORD("B", "Bold", bold = true),
    KEYWORD("BO", "BoldOff", bold = false),
    KEYWORD("U", "Underline", underline = true),
    KEYWORD("UO", "UnderlineOff", underline = false),
    KEYWORD("I", "Italic", italic = true),
    KEYWORD("IO", "ItalicOff", italic = false),
    KEYWORD("ST", "StrikeOut", strikeOut = true),
    KEYWORD("STO", "StrikeOutOff", strikeOut = false),
    KEYWORD("A", "AutoBreak", autoBreak = AutoBreak::On),
    KEYWORD("AO", "AutoBreakOff", autoBreak = AutoBreak::Off),
    KEYWORD("ANL", "AutoBreakNoLimits", autoBreak = AutoBreak::NoLimits),
    KEYWORD("AF", "AutoBreakFull", autoBreak = AutoBreak::Full),
    KEYWORD("ROT", "Rotate", rotation = QuarterTurns(in.Number())),
    KEYWORD("BC", "BkgColor", fill.color = in.ColorName()),
    KEYWORD("BCRGB", "BkgColorRGB", fill.color = in.Components()),
    KEYWORD("T", "Transparent", fill.mode = BkgMode::Transparent),
    KEYWORD("TO", "TransparentOff", fill.mode = BkgMode::Solid),
    KEYWORD("HSN", "HSNone", fill.hatchStyle = Fill::noHatch),
    KEYWORD("HSH", "HSHorizontal", fill.hatchStyle = 0),
    KEYWORD("HSV", "HSVertical", fill.hatchStyle = 1),
    KEYWORD("HSFD", "HSFDiagonal", fill.hatchStyle = 2),
    KEYWORD("HSBD", "HSBDiagonal", fill.hatchStyle = 3),
    KEYWORD("HSC", "HSCross", fill.hatchStyle = 4),
    KEYWORD("HSDC", "HSDiagCross", fill.hatchStyle = 5),
    KEYWORD("HC", "HatchColor", fill.hatchColor = in.ColorName()),
    KEYWORD("HCRGB", "HatchColorRGB", fill.hatchColor = in.Components()),
    KEYWORD("GRDL", "GradientLine", fill.mode = BkgMode::GradientLine),
    KEYWORD("GRDR", "GradientRect", fill.mode = BkgMode::GradientRect),
    KEYWORD("GRDE", "GradientEllipse", fill.mode = BkgMode::GradientEllipse),
    KEYWORD("GRDSC", "GradientStartColor", gradient.startColor = in.ColorName()),
    KEYWORD("GRDSCRGB", "GradientStartColorRGB", gradient.startColor = in.Components()),
    KEYWORD("GRDMC", "GradientMiddleColor", gradient.middleColor = in.ColorName()),
    KEYWORD("GRDMCRGB", "GradientMiddleColorRGB", gradient.middleColor = in.Components()),
    KEYWORD("GRDEC", "GradientEndColor", gradient.endColor = in.ColorName()),
    KEYWORD("GRDECRGB", "GradientEndColorRGB", gradient.endColor = in.Components()),
    KEYWORD("GRDTWO", "GradientTwoColor", gradient.middle |= Gradient::twoColors),
    KEYWORD("GRDTRI", "GradientTriColor", gradient.middle &= ~Gradient::twoColors),
    KEYWORD("GRDMCP", "GradientMiddleColorPosition", gradient.middle = std::uint8_t(in.Number())),
    KEYWORD("SH", "Shadowed", flags |= Shadowed),
    KEYWORD("SHO", "ShadowedOff", flags &= ~Shadowed),
    KEYWORD("VA", "Viewable", flags &= ~NotViewable),
    KEYWORD("VAO", "ViewableOff", flags |= NotViewable),
    KEYWORD("SA", "Streamable", flags &= ~NotStreamable),
    KEYWORD("SAO", "StreamableOff", flags |= NotStreamable),
    KEYWORD("PA", "Printable", flags &= ~NotPrintable),
    KEYWORD("PAO", "PrintableOff", flags |= NotPrintable),
};

#undef KEYWORD

void Apply(std::string_view word, DrawingState& state, Reader& in)
{
    for (const Keyword& keyword : keywords)
        if (EqualIgnoringCase(word, keyword.name) || EqualIgnoringCase(word, keyword.longName))
            return keyword.apply(state, in);
}

}

EmbeddedFlags::EmbeddedFlags(DocData& document, std::string_view& text) : state(document.state)
{
    Reader in{text, document};
    if (!in.Take('[') || text.starts_with('[')) return;
    in.SkipSpaces();
    if (EqualIgnoringCase(text.substr(0, 6), "NOHOLD") || EqualIgnoringCase(text.substr(0, 2), "N ")) saved = state;

    while (!text.empty() && !in.Take(']')) {
        if (in.Take('\'')) {
            in.SkipSpaces();
            state.SetFontName(in.FontName());
        } else if (const std::string_view word = in.Word(); !word.empty()) Apply(word, state, in);
        else in.Take([](char c) { return !IsLetter(c) && !IsDigit(c) && c != ']' && c != '\''; });
    }
}

EmbeddedFlags::~EmbeddedFlags()
{
    if (saved) state = std::move(*saved);
}

}
