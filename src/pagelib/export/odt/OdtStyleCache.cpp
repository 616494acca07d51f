#include "pagelib/export/odt/OdtStyleCache.h"
#include "pagelib/export/Markup.h"
#include "pagelib/export/RichParagraphs.h"

namespace tyx {

FrameLook FrameLook::Of(const Frame& frame)
{
    return {frame.pen,
        frame.fill,
        frame.middleColor,
        frame.middle,
        frame.gradientRotation,
        frame.penPlacement,
        frame.cornerRadius,
        bool(frame.flags & Shadowed)};
}

/// The kind of a style, and all that tells it from the others of its kind.
class OdtStyleCache::Key {
public:
    explicit Key(std::string_view kind, const auto&... values)
    {
        bytes.reserve(96);
        Put(kind);
        (Put(values), ...);
    }

    std::string bytes;

private:
    void Put(std::uint32_t number) { bytes.append(reinterpret_cast<const char*>(&number), sizeof number); }
    void Put(std::string_view text) { Put(std::uint32_t(text.size())), bytes += text; }
    void Put(const Pen& pen) { PutAll(pen.size, pen.style, pen.color); }
    void Put(const Fill& fill) { PutAll(int(fill.mode), fill.color, fill.hatchStyle, fill.hatchColor); }
    void Put(const FrameLook& look)
    {
        PutAll(look.pen, look.fill, look.middleColor, look.middle, look.gradientRotation);
        PutAll(look.penPlacement, look.cornerRadius, look.isShadowed);
    }
    void Put(std::span<const int> numbers)
    {
        for (const int number : numbers) Put(number);
    }
    template <class... Values> void PutAll(const Values&... values) { (Put(values), ...); }
};

std::string& OdtStyleCache::Find(const Key& key) { return names[key.bytes]; }

OdtNode& OdtStyleCache::AddStyle(Name name, std::string_view family, std::string_view parent)
{
    OdtNode& style =
        Add(package.content.automaticStyles, "style:style", {{"style:name", name}, {"style:family", family}});
    return parent.empty() ? style : style.SetAttribute("style:parent-style-name", parent);
}

// ---- Pages

OdtStyleCache::Name OdtStyleCache::GetPageStyle(const TyxPage& page, int number)
{
    const bool isFirst = names.empty();
    std::string& name = Find(Key("Page", page.size.width, page.size.height, page.landscape));
    if (!name.empty()) return name;

    const std::string layout = Numbered("PL", number), master = isFirst ? "Standard" : "MP" + layout;
    Add(Add(package.styles.automaticStyles, "style:page-layout", {{"style:name", layout}}),
        "style:page-layout-properties",
        {{"fo:page-width", Centimetres(page.size.width)},
            {"fo:page-height", Centimetres(page.size.height)},
            {"style:print-orientation", page.landscape ? "landscape" : "portrait"},
            {"fo:margin-top", "0cm"},
            {"fo:margin-left", "0cm"},
            {"fo:margin-right", "0cm"},
            {"fo:margin-bottom", "0cm"}});
    Add(package.styles.masterStyles, "style:master-page", {{"style:name", master}, {"style:page-layout-name", layout}});
    name = isFirst ? master : "ST" + master;
    AddStyle(name, "paragraph", "Standard").SetAttribute("style:master-page-name", master);
    return name;
}

// ---- Shapes

static constexpr std::string_view shadowColor = "#c0c0c0";

static void SetStroke(OdtNode& properties, std::uint8_t penStyle)
{
    constexpr std::string_view dashes[] = {"", "Dash", "Dot", "DashDot", "DashDotDot"};
    if (penStyle == 0) properties.SetAttribute("draw:stroke", "solid");
    else if (penStyle < std::size(dashes))
        Set(properties, {{"draw:stroke", "dash"}, {"draw:stroke-dash", dashes[penStyle]}});
    else if (PenStyle(penStyle) == PenStyle::Null) properties.SetAttribute("draw:stroke", "none");
}

static void SetOutline(OdtNode& properties, const Pen& pen)
{
    SetStroke(properties, pen.size > 0 ? pen.style : std::uint8_t(PenStyle::Null));
}

static OdtNode& SetPlacement(OdtNode& properties, std::string_view verticalRelation)
{
    return Set(properties,
        {{"style:vertical-pos", "from-top"},
            {"style:vertical-rel", verticalRelation},
            {"style:horizontal-pos", "from-left"},
            {"style:horizontal-rel", "paragraph"}});
}

OdtNode& OdtStyleCache::AddShapeStyle(Name name, std::string_view parent, const Pen& pen, Color fillColor)
{
    return Add(AddStyle(name, "graphic", parent),
        "style:graphic-properties",
        {{"svg:stroke-width", Centimetres(pen.size)},
            {"svg:stroke-color", HexColor(pen.color)},
            {"draw:fill-color", HexColor(fillColor)},
            {"style:run-through", "foreground"},
            {"style:wrap", "none"},
            {"style:number-wrapped-paragraphs", "no-limit"}});
}

OdtStyleCache::Name OdtStyleCache::GetPenStyle(const Pen& pen)
{
    std::string& name = Find(Key("Pen", pen));
    if (!name.empty()) return name;
    name = Numbered("Pen", objectNumber);
    OdtNode& properties = SetPlacement(AddShapeStyle(name, "Graphics", pen, pen.color), "paragraph");
    SetStroke(properties, pen.style);
    Set(properties, {{"draw:textarea-horizontal-align", "center"}, {"draw:textarea-vertical-align", "middle"}});
    return name;
}

OdtStyleCache::Name OdtStyleCache::GetPolygonStyle(const Pen& pen, const Fill& fill)
{
    std::string& name = Find(Key("Polygon", pen, fill));
    if (!name.empty()) return name;
    name = Numbered("Polygon", objectNumber);
    OdtNode& properties = SetPlacement(AddShapeStyle(name, "Graphics", pen, fill.color), "paragraph-content");
    SetPlainFill(properties, fill);
    SetOutline(properties, pen);
    return name;
}

OdtStyleCache::Name OdtStyleCache::GetFrameStyle(const FrameLook& look, const std::function<std::string()>& addFill)
{
    std::string& name = Find(Key("Frame", look));
    if (!name.empty()) return name;
    name = Numbered("Frame", objectNumber);
    OdtNode& properties = SetPlacement(AddShapeStyle(name, {}, look.pen, look.fill.color), "paragraph-content");
    if (look.fill.mode <= BkgMode::Transparent) SetPlainFill(properties, look.fill);
    else if (look.middle <= 100) SetFillPicture(properties, addFill());
    else Set(properties, {{"draw:fill", "gradient"}, {"draw:fill-gradient-name", GetGradientStyle(look)}});
    SetOutline(properties, look.pen);

    Set(properties, {{"draw:fit-to-contour", "true"}, {"draw:fit-to-size", "false"}});
    properties.SetAttribute("draw:shadow", look.isShadowed ? "visible" : "hidden");
    if (look.isShadowed)
        Set(properties,
            {{"draw:shadow-offset-x", "0.100cm"},
                {"draw:shadow-offset-y", "0.100cm"},
                {"draw:shadow-color", shadowColor}});
    if (options.positionProtect) properties.SetAttribute("style:protect", "position");
    return name;
}

// ---- Fills

void OdtStyleCache::SetPlainFill(OdtNode& properties, const Fill& fill)
{
    const bool isSolid = fill.mode != BkgMode::Transparent;
    if (fill.hatchStyle < 0) properties.SetAttribute("draw:fill", isSolid ? "solid" : "none");
    else
        Set(properties,
            {{"draw:fill", "hatch"},
                {"draw:fill-hatch-name", GetHatchStyle(fill)},
                {"draw:fill-hatch-solid", isSolid ? "true" : "false"}});
}

void OdtStyleCache::SetFillPicture(OdtNode& properties, const std::string& reference)
{
    const std::string name = Numbered("Pic", objectNumber);
    LinkPicture(Add(package.styles.styles, "draw:fill-image", {{"draw:name", name}}), reference);
    Set(properties, {{"draw:fill", "bitmap"}, {"draw:fill-image-name", name}, {"style:repeat", "stretch"}});
}

OdtStyleCache::Name OdtStyleCache::GetHatchStyle(const Fill& fill)
{
    constexpr std::pair<std::string_view, std::string_view> hatches[] = {
        {"single", "0"}, {"single", "900"}, {"single", "3150"}, {"single", "450"}, {"double", "0"}, {"double", "450"}};
    std::string& name = Find(Key("Hatch", fill.hatchStyle, fill.hatchColor));
    if (!name.empty()) return name;
    name = Numbered("Hatch_", objectNumber);
    OdtNode& hatch = Add(package.styles.styles,
        "draw:hatch",
        {{"draw:name", name},
            {"draw:display-name", Numbered("Hatch ", objectNumber)},
            {"draw:distance", "0.100cm"},
            {"draw:color", HexColor(fill.hatchColor)}});
    if (fill.hatchStyle < std::ssize(hatches))
        Set(hatch,
            {{"draw:style", hatches[fill.hatchStyle].first}, {"draw:rotation", hatches[fill.hatchStyle].second}});
    return name;
}

OdtStyleCache::Name OdtStyleCache::GetGradientStyle(const FrameLook& look)
{
    const Fill& fill = look.fill;
    std::string& name = Find(Key("Gradient", int(fill.mode), look.gradientRotation, fill.color, fill.hatchColor));
    if (!name.empty()) return name;
    name = Numbered("Gradient_", objectNumber);
    const bool isLinear = fill.mode == BkgMode::GradientLine;
    const int angle =
        isLinear ? (3600 - look.gradientRotation) % 3600 : look.gradientRotation; // it turns the other way
    OdtNode& gradient = Add(package.styles.styles,
        "draw:gradient",
        {{"draw:name", name},
            {"draw:display-name", Numbered("Gradient ", objectNumber)},
            {"draw:angle", XmlNumber(angle)},
            {"draw:border", "0%"},
            {"draw:start-intensity", "100%"},
            {"draw:end-intensity", "100%"},
            {"draw:start-color", HexColor(fill.color)},
            {"draw:end-color", HexColor(fill.hatchColor)}});
    if (isLinear) gradient.SetAttribute("draw:style", "linear");
    else if (fill.IsGradient())
        Set(gradient,
            {{"draw:style", fill.mode == BkgMode::GradientRect ? "rectangular" : "ellipsoid"},
                {"draw:cx", "50%"},
                {"draw:cy", "50%"}});
    return name;
}

// ---- The boxes of texts and pictures

OdtNode& OdtStyleCache::AddBoxStyle(Name name, const FrameLook& look)
{
    const Pen& pen = look.pen;
    OdtNode& properties = Add(AddStyle(name, "graphic", "Graphics"),
        "style:graphic-properties",
        {{"fo:padding", "0cm"},
            {"fo:border", pen.size > 0 ? Centimetres(pen.size) + " solid " + HexColor(pen.color) : "none"}});
    if (!look.isShadowed) return properties.SetAttribute("draw:shadow", "none");
    return properties.SetAttribute("style:shadow", std::string(shadowColor) + " 0.10cm 0.10cm");
}

OdtStyleCache::Name OdtStyleCache::GetTextFrameStyle(const FrameLook& look)
{
    std::string& name = Find(Key("Text", look));
    if (!name.empty()) return name;
    name = Numbered("Text", objectNumber);
    OdtNode& properties = Set(SetPlacement(AddBoxStyle(name, look), "paragraph-content"),
        {{"style:number-wrapped-paragraphs", "no-limit"},
            {"style:wrap", "none"},
            {"fo:background-color", HexColor(look.fill.color)},
            {"style:background-transparency", look.fill.mode == BkgMode::Transparent ? "100%" : "0%"},
            {"style:writing-mode", "page"},
            {"style:flow-with-text", "true"}});
    if (options.positionProtect) properties.SetAttribute("style:protect", "position");
    return name;
}

OdtStyleCache::Name OdtStyleCache::GetPictureStyle(const FrameLook& look)
{
    std::string& name = Find(Key("Picture", look));
    if (!name.empty()) return name;
    name = Numbered("Picture", objectNumber);
    Set(SetPlacement(AddBoxStyle(name, look), "paragraph"),
        {{"style:mirror", "none"},
            {"fo:clip", "rect(0cm 0cm 0cm 0cm)"},
            {"draw:luminance", "0%"},
            {"draw:contrast", "0%"},
            {"draw:red", "0%"},
            {"draw:green", "0%"},
            {"draw:blue", "0%"},
            {"draw:gamma", "100%"},
            {"draw:color-inversion", "false"},
            {"draw:image-opacity", "100%"},
            {"draw:color-mode", "standard"}});
    return name;
}

// ---- Texts

static std::string Percent(int share) { return std::string(XmlNumber(share)) + '%'; }

/// A font has its properties three times: for western, for Asian and for complex scripts.
static void SetForAllScripts(OdtNode& properties, std::string_view westernName, std::string_view value)
{
    const std::string name = std::string("style").append(westernName.substr(westernName.find(':')));
    Set(properties, {{westernName, value}, {name + "-asian", value}, {name + "-complex", value}});
}

static void SetAttributes(OdtNode& properties, std::uint8_t attributes)
{
    if (attributes & TextFont::Bold) SetForAllScripts(properties, "fo:font-weight", "bold");
    if (attributes & TextFont::Italic) SetForAllScripts(properties, "fo:font-style", "italic");
    if (attributes & TextFont::StrikeOut) properties.SetAttribute("style:text-line-through-style", "solid");
    if (attributes & TextFont::Underline)
        Set(properties,
            {{"style:text-underline-style", "solid"},
                {"style:text-underline-width", "auto"},
                {"style:text-underline-color", "font-color"}});
}

static void SetAlignment(OdtNode& properties, Alignment alignment)
{
    constexpr std::string_view names[] = {"start", "end", "center", "justify", "", "justify"};
    properties.SetAttribute("style:justify-single-word", "false");
    if (const std::size_t index = std::size_t(alignment); index < std::size(names) && !names[index].empty())
        properties.SetAttribute("fo:text-align", names[index]);
}

OdtNode& OdtStyleCache::AddFont(OdtNode& style, std::string_view name, int size, bool forAllScripts)
{
    const std::string face = MarkupText(name);
    package.DeclareFont(face);
    OdtNode& properties = Add(style, "style:text-properties", {{"style:font-name", face}});
    if (forAllScripts) SetForAllScripts(properties, "style:font-name", face);
    SetForAllScripts(properties, "fo:font-size", std::string(XmlNumber(size * options.textPtSizeScale, 1)) + "Pt");
    return properties;
}

OdtStyleCache::Name OdtStyleCache::GetStringStyle(const Text& text)
{
    const TextFont& font = text.font;
    std::string& name =
        Find(Key("String", font.name, text.textColor, font.size, font.attributes, int(text.alignment), font.rotation));
    if (!name.empty()) return name;
    name = Numbered("String", objectNumber);
    OdtNode& style = AddStyle(name, "paragraph", "Frame_20_contents");

    OdtNode& characters = AddFont(style, font.name, font.size, false);
    Set(characters, {{"style:text-scale", Percent(options.textWidthScale)}, {"fo:color", HexColor(text.textColor)}});
    if (IsSideways(font.rotation))
        characters.SetAttribute("style:text-rotation-angle", font.rotation == 900 ? "270" : "90");
    SetAttributes(characters, font.attributes);

    OdtNode& paragraph = Add(style,
        "style:paragraph-properties",
        {{"fo:margin-top", "0cm"}, {"fo:margin-bottom", "0cm"}, {"fo:line-height", Percent(options.lineHeight)}});
    if (text.alignment != Alignment::Left) SetAlignment(paragraph, text.alignment);
    return name;
}

OdtStyleCache::Name OdtStyleCache::GetRTFStringStyle(const RtfCharFormat& format)
{
    const Color color = format.GetTextColor(), background = format.GetBackground();
    const std::uint8_t attributes = AttributesOf(format);
    std::string& name =
        Find(Key("RTFString", format.fontName, format.GetSize(), attributes, int(format.position), color, background));
    if (!name.empty()) return name;
    name = Numbered("RTFString", ++runStyleNumber);
    OdtNode& properties = Set(AddFont(AddStyle(name, "text"), format.fontName, format.GetSize(), true),
        {{"style:text-scale", Percent(options.textWidthScale)},
            {"fo:color", HexColor(color)},
            {"fo:background-color", background == white ? "transparent" : HexColor(background)}});
    SetAttributes(properties, attributes);
    if (format.position == RtfCode::Subscript) properties.SetAttribute("style:text-position", "sub 50%");
    if (format.position == RtfCode::Superscript) properties.SetAttribute("style:text-position", "super 50%");
    return name;
}

OdtStyleCache::Name OdtStyleCache::GetRTFParagraphStyle(
    const RtfParaFormat& format, const RtfCharFormat& font, std::span<const int> tabs, bool isFirst)
{
    std::string& name = Find(Key("RTFParagraph",
        font.fontName,
        font.GetSize(),
        format.spaceBefore,
        format.spaceAfter,
        format.leftIndent,
        format.rightIndent,
        format.firstIndent,
        int(format.alignment),
        tabs));
    if (!name.empty()) return name;
    name = Numbered("RTFParagraph", ++paragraphStyleNumber);
    OdtNode& style = AddStyle(name, "paragraph", "Frame_20_contents");

    const auto exact = [](int length) { return Centimetres(length, 5); };
    OdtNode& paragraph = Add(style,
        "style:paragraph-properties",
        {{"fo:margin-top", isFirst ? "0cm" : exact(format.spaceBefore)},
            {"fo:margin-bottom", exact(format.spaceAfter)},
            {"fo:margin-left", exact(format.leftIndent)},
            {"fo:margin-right", exact(format.rightIndent)},
            {"fo:text-indent", format.firstIndent ? exact(format.firstIndent) : "0cm"},
            {"style:auto-text-indent", "false"},
            {"fo:line-height", Percent(options.lineHeight)}});
    SetAlignment(paragraph, AlignmentOf(format));
    OdtNode& stops = Add(paragraph, "style:tab-stops");
    for (const int tab : tabs) Add(stops, "style:tab-stop", {{"style:position", exact(tab)}});
    AddFont(style, font.fontName, font.GetSize(), true);
    return name;
}

}
