#pragma once
#include "pagelib/core/TextFlow.h"

/// How a host's RTF gets onto pages. It starts from the document's font, colours, paragraph settings and tables.
namespace tyx {

/// Reads from the stream's position on. None, with a last error, when the text is damaged.
std::optional<std::string> ReadRichText(DocData& document, RfwStream& source);

/// Places the tokens and, if the document breaks pages, their rest on the next ones; the host is told of each page
/// that is added. Answers the bottom of the last part. A line that fits no page stops there, with a last error.
int InsertRichText(DocData& document, const Rect& requested, std::string_view tokens, TextFrame frame);

/// Places nothing: the size that the text would take becomes the page's rendered size.
Text::Placed RenderRichText(DocData& document, const Rect& requested, std::string_view tokens, TextFrame frame);

}
