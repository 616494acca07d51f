#include "pagelib/export/odt/OdtCommonStyles.h"

namespace tyx {

namespace {

void AddDashes(OdtNode& styles)
{
    const auto add = [&](std::string_view name, std::string_view shownName, OdtAttributes dots) {
        OdtNode& dash = Add(styles, "draw:stroke-dash", {{"draw:name", name}, {"draw:display-name", shownName}});
        Set(Set(dash, {{"draw:style", "rect"}, {"draw:distance", "0.028cm"}}), dots);
    };
    add("Dash", "Dashed", {{"draw:dots1", "1"}, {"draw:dots1-length", "0.057cm"}});
    add("Dot", "Dotted", {{"draw:dots1", "1"}});
    add("DashDot", "1 Dots 1 Dash", {{"draw:dots1", "1"}, {"draw:dots2", "1"}, {"draw:dots2-length", "0.057cm"}});
    add("DashDotDot", "2 Dots 1 Dash", {{"draw:dots1", "2"}, {"draw:dots2", "1"}, {"draw:dots2-length", "0.057cm"}});
}

OdtNode& AddDefault(OdtNode& styles, std::string_view family)
{
    return Add(styles, "style:default-style", {{"style:family", family}});
}

OdtNode& AddDefaultText(OdtNode& style)
{
    return Add(style,
        "style:text-properties",
        {{"style:use-window-font-color", "true"},
            {"fo:font-size", "12pt"},
            {"style:letter-kerning", "true"},
            {"style:font-size-asian", "12pt"},
            {"style:language-asian", "zxx"},
            {"style:country-asian", "none"},
            {"style:font-size-complex", "12pt"},
            {"style:language-complex", "zxx"},
            {"style:country-complex", "none"}});
}

void AddGraphicDefault(OdtNode& styles)
{
    OdtNode& style = AddDefault(styles, "graphic");
    Add(style,
        "style:graphic-properties",
        {{"draw:shadow-offset-x", "0.3cm"},
            {"draw:shadow-offset-y", "0.3cm"},
            {"draw:start-line-spacing-horizontal", "0.283cm"},
            {"draw:start-line-spacing-vertical", "0.283cm"},
            {"draw:end-line-spacing-horizontal", "0.283cm"},
            {"draw:end-line-spacing-vertical", "0.283cm"},
            {"style:flow-with-text", "false"}});
    Add(style,
        "style:paragraph-properties",
        {{"style:text-autospace", "ideograph-alpha"},
            {"style:line-break", "strict"},
            {"style:writing-mode", "lr-tb"},
            {"style:font-independent-line-spacing", "false"}});
    AddDefaultText(style);
}

void AddParagraphDefault(OdtNode& styles)
{
    OdtNode& style = AddDefault(styles, "paragraph");
    Add(style,
        "style:paragraph-properties",
        {{"fo:hyphenation-ladder-count", "no-limit"},
            {"style:text-autospace", "ideograph-alpha"},
            {"style:punctuation-wrap", "hanging"},
            {"style:line-break", "strict"},
            {"style:tab-stop-distance", "1.751cm"},
            {"style:writing-mode", "page"}});
    Set(AddDefaultText(style),
        {{"style:font-name", "Times New Roman"},
            {"style:font-name-asian", "Arial Unicode MS"},
            {"style:font-name-complex", "Tahoma"},
            {"fo:hyphenate", "false"},
            {"fo:hyphenation-remain-char-count", "2"},
            {"fo:hyphenation-push-char-count", "2"}});
}

void AddParagraphStyles(OdtNode& styles)
{
    constexpr std::string_view paragraph = "style:paragraph-properties", text = "style:text-properties";
    const auto add = [&](std::string_view name, std::string_view parent, std::string_view kind) -> OdtNode& {
        OdtNode& style =
            Add(styles, "style:style", {{"style:name", name}, {"style:family", "paragraph"}, {"style:class", kind}});
        return parent.empty() ? style : style.SetAttribute("style:parent-style-name", parent);
    };
    add("Standard", "", "text");

    OdtNode& heading = add("Heading", "Standard", "text").SetAttribute("style:next-style-name", "Text_20_body");
    Add(heading,
        paragraph,
        {{"fo:margin-top", "0.423cm"}, {"fo:margin-bottom", "0.212cm"}, {"fo:keep-with-next", "always"}});
    Add(heading,
        text,
        {{"style:font-name", "Arial"},
            {"fo:font-size", "14pt"},
            {"style:font-name-asian", "MS Mincho"},
            {"style:font-size-asian", "14pt"},
            {"style:font-name-complex", "Tahoma"},
            {"style:font-size-complex", "14pt"}});

    OdtNode& body = add("Text_20_body", "Standard", "text").SetAttribute("style:display-name", "Text body");
    Add(body, paragraph, {{"fo:margin-top", "0cm"}, {"fo:margin-bottom", "0.212cm"}});
    Add(add("List", "Text_20_body", "list"), text, {{"style:font-name-complex", "Tahoma1"}});

    OdtNode& caption = add("Caption", "Standard", "extra");
    Add(caption,
        paragraph,
        {{"fo:margin-top", "0.212cm"},
            {"fo:margin-bottom", "0.212cm"},
            {"text:number-lines", "false"},
            {"text:line-number", "0"}});
    Add(caption,
        text,
        {{"fo:font-size", "12pt"},
            {"fo:font-style", "italic"},
            {"style:font-size-asian", "12pt"},
            {"style:font-style-asian", "italic"},
            {"style:font-name-complex", "Tahoma1"},
            {"style:font-size-complex", "12pt"},
            {"style:font-style-complex", "italic"}});

    OdtNode& index = add("Index", "Standard", "index");
    Add(index, paragraph, {{"text:number-lines", "false"}, {"text:line-number", "0"}});
    Add(index, text, {{"style:font-name-complex", "Tahoma1"}});
    add("Frame_20_contents", "Text_20_body", "extra").SetAttribute("style:display-name", "Frame contents");
}

void AddGraphicStyles(OdtNode& styles)
{
    const auto add = [&](std::string_view name, std::string_view relation) -> OdtNode& {
        return Add(Add(styles, "style:style", {{"style:name", name}, {"style:family", "graphic"}}),
            "style:graphic-properties",
            {{"text:anchor-type", "paragraph"},
                {"svg:x", "0cm"},
                {"svg:y", "0cm"},
                {"style:vertical-pos", "top"},
                {"style:vertical-rel", relation},
                {"style:horizontal-pos", "center"},
                {"style:horizontal-rel", relation}});
    };
    add("Graphics", "paragraph").SetAttribute("style:wrap", "none");
    Set(add("Frame", "paragraph-content"),
        {{"fo:margin-left", "0.201cm"},
            {"fo:margin-right", "0.201cm"},
            {"fo:margin-top", "0.201cm"},
            {"fo:margin-bottom", "0.201cm"},
            {"style:wrap", "parallel"},
            {"style:number-wrapped-paragraphs", "no-limit"},
            {"style:wrap-contour", "false"},
            {"fo:padding", "0.15cm"},
            {"fo:border", "0.002cm solid #000000"}});
}

void AddNumberings(OdtNode& styles)
{
    OdtNode& outline = Add(styles, "text:outline-style");
    for (int level = 1; level <= 10; ++level) {
        OdtNode& style =
            Add(outline, "text:outline-level-style", {{"text:level", XmlNumber(level)}, {"style:num-format", ""}});
        Add(style, "style:list-level-properties", {{"text:min-label-distance", "0.381cm"}});
    }
    for (const char* kind : {"footnote", "endnote"})
        Add(styles,
            "text:notes-configuration",
            {{"text:note-class", kind},
                {"style:num-format", "1"},
                {"text:start-value", "0"},
                {"text:footnotes-position", "page"},
                {"text:start-numbering-at", "document"}});
    Add(styles,
        "text:linenumbering-configuration",
        {{"text:number-lines", "false"},
            {"text:offset", "0.499cm"},
            {"style:num-format", "1"},
            {"text:number-position", "left"},
            {"text:increment", "5"}});
}

}

void AddCommonStyles(OdtNode& styles)
{
    AddDashes(styles);
    AddGraphicDefault(styles);
    AddParagraphDefault(styles);
    Add(AddDefault(styles, "table"), "style:table-properties", {{"table:border-model", "no-collapsing"}});
    Add(AddDefault(styles, "table-row"), "style:table-row-properties", {{"fo:keep-together", "auto"}});
    AddParagraphStyles(styles);
    AddGraphicStyles(styles);
    AddNumberings(styles);
}

}
