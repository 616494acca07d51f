#include "pagelib/export/odt/OdtText.h"
#include "pagelib/export/Markup.h"
#include "pagelib/export/RichParagraphs.h"

namespace tyx {

namespace {

/// A reader takes any white space for one blank, and for none at the start: what it would lose becomes an element.
void AddWords(OdtNode& parent, std::string_view text)
{
    for (;;) {
        const std::size_t blanks = std::min(text.find_first_not_of(' '), text.size());
        if (blanks > 0) AddInline(parent, "text:s", {{"text:c", XmlNumber(blanks)}});
        text.remove_prefix(blanks);

        std::size_t end = 0;
        const auto isSecondBlank = [&] { return text[end] == ' ' && text[end - 1] == ' '; };
        while (end < text.size() && text[end] != '\n' && !isSecondBlank()) ++end;
        parent.AppendText(text.substr(0, end));
        if (end == text.size()) return;
        if (text[end] == '\n') {
            AddInline(parent, "text:line-break");
            ++end;
        }
        text.remove_prefix(end);
    }
}

/// Joins again what the layout has cut into lines.
class Spans {
public:
    explicit Spans(OdtNode& paragraph) : paragraph(paragraph) {}

    void Add(const std::string& runStyle, std::string_view run)
    {
        if (&runStyle != style) Close();
        style = &runStyle;
        text += run;
    }

    void Close()
    {
        if (style) AddWords(AddInline(paragraph, "text:span", {{"text:style-name", *style}}), text);
        style = nullptr;
        text.clear();
    }

private:
    OdtNode& paragraph;
    const std::string* style = nullptr;
    std::string text;
};

void WriteRichParagraph(const RichParagraph& paragraph, bool isFirst, OdtNode& element, OdtStyleCache& styles)
{
    Spans spans(element);
    std::vector<int> tabs;
    for (const RichItem& item : paragraph.items) {
        if (item.kind == RichItem::Run || item.kind == RichItem::Wrap) {
            spans.Add(styles.GetRTFStringStyle(*item.format), item.text);
            continue;
        }
        spans.Close();
        AddInline(element, item.kind == RichItem::Tab ? "text:tab" : "text:line-break");
        if (item.kind == RichItem::Tab) tabs.push_back(item.position);
    }

    const auto firstRun = std::ranges::find(paragraph.items, RichItem::Run, &RichItem::kind);
    const bool hasRun = firstRun != paragraph.items.end();
    const RtfCharFormat& font = *(hasRun ? *firstRun : paragraph.items.back()).format;
    if (!hasRun) spans.Add(styles.GetRTFStringStyle(font), {});
    spans.Close();
    element.SetAttribute("text:style-name", styles.GetRTFParagraphStyle(paragraph.format, font, tabs, isFirst));
}

}

void WriteTextParagraphs(const Text& text, std::string_view part, OdtNode& box, OdtStyleCache& styles)
{
    const std::string& style = styles.GetStringStyle(text);
    const std::string utf8 = MarkupText(part, text.font);
    for (std::string_view rest = utf8; !rest.empty();) {
        const std::string_view line = rest.substr(0, rest.find('\n'));
        AddWords(AddInline(box, "text:p", {{"text:style-name", style}}), line);
        rest.remove_prefix(std::min(line.size() + 1, rest.size()));
    }
}

void WriteRichParagraphs(const VRTF& text, int layoutDpi, OdtNode& box, OdtStyleCache& styles)
{
    const RtfBlock block = text.GetWholeBlock(layoutDpi);
    for (const RichParagraph& paragraph : ParagraphsOf(block, layoutDpi)) {
        const bool isFirst = !box.FirstChild();
        WriteRichParagraph(paragraph, isFirst, AddInline(box, "text:p"), styles);
    }
}

}
