#pragma once
#include "pagelib/core/objects/VRTF.h"
#include "pagelib/export/odt/OdtStyleCache.h"

/// The paragraphs of a text, into its box. The word processor wraps their lines itself.
namespace tyx {

void WriteTextParagraphs(const Text& text, std::string_view part, OdtNode& box, OdtStyleCache& styles);
void WriteRichParagraphs(const VRTF& text, int layoutDpi, OdtNode& box, OdtStyleCache& styles);

}
