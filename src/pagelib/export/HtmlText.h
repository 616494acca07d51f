#pragma once
#include "pagelib/core/ExportOptions.h"
#include "pagelib/core/objects/Text.h"
#include "pagelib/export/RichParagraphs.h"

/// The pieces of a web page. Whatever comes from outside is escaped for its place.
namespace tyx {

std::string HtmlEscape(std::string_view utf8);     // for an attribute or the title: a line feed becomes a blank
std::string HtmlEscapeText(std::string_view utf8); // keeps every blank and line feed, and is never empty
std::string HtmlAddress(std::string_view path);

/// The value of a style attribute. Lengths are the document's, and are written in millimetres at the options' scale.
class CssStyle {
public:
    explicit CssStyle(const HtmlOptions& options) : options(options) {}

    CssStyle& Add(std::string_view css);
    CssStyle& AddLength(std::string_view name, int length); // the name comes with the blank before it
    CssStyle& AddColor(std::string_view name, Color color);
    CssStyle& AddPosition(const Rect& rect, std::int64_t sizeCorrection = 0);
    CssStyle& AddBox(const Frame& frame); // its background, border and position
    CssStyle& AddFace(std::string_view name, int size);
    CssStyle& AddFont(const TextFont& font);
    CssStyle& AddAlignment(Alignment alignment);

    std::string text;

private:
    const HtmlOptions& options;
};

std::string HtmlParagraph(const RichParagraph& paragraph, const HtmlOptions& options); // the whole element

}
