#include "pagelib/export/HtmlText.h"
#include "pagelib/base/Ascii.h"
#include "pagelib/devices/fonts/SystemFonts.h"
#include "pagelib/export/Markup.h"
#include "pagelib/export/xml/XmlValues.h"
#include <charconv>
#include <span>

namespace tyx {

// ---- Escaping

static std::string Escaped(std::string_view utf8, std::string_view blank, std::string_view lineFeed)
{
    std::string html;
    html.reserve(2 * utf8.size());
    for (const char byte : utf8) switch (byte) {
        case '\n': html += lineFeed; break;
        case ' ': html += blank; break;
        case '"': html += "&quot;"; break;
        case '&': html += "&amp;"; break;
        case '<': html += "&lt;"; break;
        case '>': html += "&gt;"; break;
        default: html += byte;
        }
    return html;
}

std::string HtmlEscape(std::string_view utf8) { return Escaped(utf8, " ", " "); }

std::string HtmlEscapeText(std::string_view utf8)
{
    return utf8.find_first_not_of(" \t\r\n") == utf8.npos ? "&nbsp;" : Escaped(utf8, "&nbsp;", "<br/>");
}

std::string HtmlAddress(std::string_view path)
{
    constexpr std::string_view plain = "-._~/", digits = "0123456789ABCDEF";
    std::string address;
    for (const char byte : path)
        if (IsLetter(byte) || IsDigit(byte) || plain.find(byte) != plain.npos) address += byte;
        else address += {'%', digits[byte >> 4 & 15], digits[byte & 15]};
    return address;
}

static std::string CssString(std::string_view text)
{
    std::string css;
    for (const char byte : MarkupText(text)) {
        if (byte == '\'' || byte == '\\') css += '\\';
        css += byte == '\r' ? ' ' : byte;
    }
    return HtmlEscape(css);
}

// ---- Styles

CssStyle& CssStyle::Add(std::string_view css)
{
    text += css;
    return *this;
}

CssStyle& CssStyle::AddLength(std::string_view name, int length)
{
    return Add(name).Add(": ").Add(XmlNumber(length * options.scale / 10000, 5)).Add("mm;");
}

CssStyle& CssStyle::AddColor(std::string_view name, Color color)
{
    return Add(name).Add(": ").Add(HexColor(color)).Add(";");
}

CssStyle& CssStyle::AddPosition(const Rect& rect, std::int64_t sizeCorrection)
{
    const auto side = [&](int length) { return std::max(Plus(length, sizeCorrection), 0); };
    Add(" position: absolute;").AddLength(" left", rect.left).AddLength(" top", rect.top);
    return AddLength(" width", side(rect.Width())).AddLength(" height", side(rect.Height())).Add(" margin: 0px; ");
}

CssStyle& CssStyle::AddBox(const Frame& frame)
{
    constexpr std::string_view borders[] = {"solid;", "dashed;", "dotted;", "dotted;", "dotted;"};
    constexpr int padding = 1000;
    const Pen& pen = frame.pen;
    if (frame.fill.mode != BkgMode::Transparent) AddColor(" background-color", frame.fill.color);
    if (pen.size != 0) {
        AddLength(" border-width", pen.size).Add(" border-style: ");
        if (pen.style < std::size(borders)) Add(borders[pen.style]);
        AddColor(" border-color", pen.color).AddLength(" padding", padding);
    }
    return AddPosition(frame.rect.Normalized(), std::int64_t(-2) * pen.size);
}

CssStyle& CssStyle::AddFace(std::string_view name, int size)
{
    Add("font-family: '").Add(CssString(name));
    if (const std::string_view standIn = StandInFor(name); standIn != name) Add("', '").Add(CssString(standIn));
    return Add("'; font-size: ").Add(XmlNumber(size * options.scale, 2)).Add("pt;");
}

CssStyle& CssStyle::AddFont(const TextFont& font)
{
    const bool underline = font.attributes & TextFont::Underline, strikeOut = font.attributes & TextFont::StrikeOut;
    AddFace(font.name, font.size);
    if (font.attributes & TextFont::Italic) Add(" font-style: italic;");
    if (font.attributes & TextFont::Bold) Add(" font-weight: bold;");
    if (underline || strikeOut)
        Add(" text-decoration: ").Add(underline ? " underline" : "").Add(strikeOut ? " line-through" : "").Add(";");
    if (options.wordSpacing == 0) return *this;
    char digits[16];
    const char* end = std::to_chars(digits, std::end(digits), options.wordSpacing, std::chars_format::general, 6).ptr;
    return Add(" word-spacing: ").Add({digits, end}).Add("em;");
}

CssStyle& CssStyle::AddAlignment(Alignment alignment)
{
    switch (alignment) {
    case Alignment::Left: return Add(" text-align: left;");
    case Alignment::Right: return Add(" text-align: right;");
    case Alignment::Center: return Add(" text-align: center;");
    case Alignment::Justified:
    case Alignment::JustifiedToTheEnd: return Add(" text-align: justify;");
    default: return *this;
    }
}

// ---- Rich text

namespace {

int SizeOf(const RichItem& item) { return item.format->GetSize(); }

std::string Enclosed(const CssStyle& style, std::string_view html)
{
    return ("<span style=\"" + style.text + "\">").append(html) + "</span>";
}

std::string Span(std::string_view html, const RtfCharFormat& format, const HtmlOptions& options)
{
    CssStyle style(options);
    style.AddFont({format.fontName, format.GetSize(), AttributesOf(format)});
    if (format.position == RtfCode::Subscript) style.Add(" vertical-align: sub; font-size: 0.5em; ");
    if (format.position == RtfCode::Superscript) style.Add(" vertical-align: super; font-size: 0.5em; ");
    style.AddColor(" color", format.GetTextColor());
    if (format.GetBackground() == white) style.Add(" background-color: transparent;");
    else style.AddColor(" background-color", format.GetBackground());
    const std::string span = Enclosed(style.Add(" white-space: nowrap;"), html);
    if (format.position != RtfCode::Subscript && format.position != RtfCode::Superscript) return span;
    return Enclosed(CssStyle(options).AddFace(format.fontName, format.GetSize()), span); // of which it takes half
}

std::string ParagraphStyle(const RichParagraph& paragraph, const HtmlOptions& options)
{
    const RtfParaFormat& format = paragraph.format;
    CssStyle style(options);
    style.AddLength("margin-top", format.spaceBefore).AddLength(" margin-bottom", format.spaceAfter);
    style.AddLength(" margin-left", format.leftIndent).AddLength(" margin-right", format.rightIndent);
    if (format.firstIndent != 0) style.AddLength(" text-indent", format.firstIndent);
    style.AddAlignment(AlignmentOf(format));
    if (options.rtfLineSpacing) style.AddLength(" line-height", paragraph.lineHeight);

    // No line is lower than its paragraph's own font, which would be the browser's, at its full size.
    const RtfCharFormat& smallest = *std::ranges::min_element(paragraph.items, {}, SizeOf)->format;
    return style.Add(" ").AddFace(smallest.fontName, smallest.GetSize()).text;
}

/// What follows a tab is taken out of the flow, up to the next tab. A blank gives each part the line's largest size,
/// so that all stand on one baseline and the next line begins below them. In a line that the browser moves to
/// the centre or the right, the parts must move together: there a tab is a gap.
std::string HtmlLine(std::span<const RichItem> items, bool isMoved, const HtmlOptions& options)
{
    const RtfCharFormat& largest = *std::ranges::max_element(items, {}, SizeOf)->format;
    std::string html;
    bool hasLargest = false;
    const auto endPart = [&] {
        if (!hasLargest) html += Span("&nbsp;", {.fontName = largest.fontName, .size = largest.size}, options);
        hasLargest = false;
    };
    for (const RichItem& item : items)
        if (item.kind == RichItem::Run) {
            html += Span(item.text.empty() ? "&nbsp;" : Escaped(item.text, "&nbsp;", "<br/>"), *item.format, options);
            hasLargest |= SizeOf(item) == largest.GetSize();
        } else if (isMoved) {
            html += Enclosed(CssStyle(options).AddLength("padding-left", item.width), {});
        } else {
            endPart();
            html += "</span><span style=\" position: absolute;";
            html += CssStyle(options).AddLength(" left", item.position).Add(" text-indent: 0mm;\">").text;
        }
    endPart();
    return html;
}

}

std::string HtmlParagraph(const RichParagraph& paragraph, const HtmlOptions& options)
{
    const auto endsLine = [](const RichItem& item) {
        return item.kind == RichItem::LineBreak || item.kind == RichItem::Wrap;
    };
    const bool isMoved =
        paragraph.format.alignment == RtfCode::Centre || paragraph.format.alignment == RtfCode::AlignRight;
    std::string html = "<p style=\"" + ParagraphStyle(paragraph, options) + "\"><span style=\"\">";
    for (auto begin = paragraph.items.begin();;) {
        const auto end = std::find_if(begin, paragraph.items.end(), endsLine);
        html += HtmlLine({begin, end}, isMoved, options);
        if (end == paragraph.items.end()) return html + "</span></p>";
        html +=
            std::ranges::count(begin, end, RichItem::Tab, &RichItem::kind) ? "</span><span style=\"\"><br/>" : "<br/>";
        begin = end + 1;
    }
}

}
