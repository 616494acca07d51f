#pragma once
#include "pagelib/core/DocData.h"
#include "pagelib/core/objects/Text.h"

/// How a host's text gets onto pages. Each text may begin with embedded flags; rectangles may hold position codes.
namespace tyx {

enum class TextFrame { None, WithThePen };

/// Places the text and, if the document breaks pages, its rest on the next ones, telling the host of each.
/// Answers the bottom of the last part. A text that fits no page stops there, with a last error.
int WriteText(DocData& document, const Rect& requested, std::string_view text, TextFrame frame);

/// Places nothing: the size that the text would take becomes the page's rendered size.
Text::Placed RenderText(DocData& document, const Rect& requested, std::string_view text, TextFrame frame);

/// A header or a footer, from the current page on, with the page's number for its first "@PAGE". The first one stays.
void DefineRunningText(DocData& document, DocData::RunningText& slot, const Rect& requested, std::string_view text);

}
