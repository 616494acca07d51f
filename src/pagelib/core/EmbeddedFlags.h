#pragma once
#include "pagelib/core/DrawingState.h"
#include <optional>

namespace tyx {

class DocData;

/// Keywords in square brackets at the start of a text change the drawing state: "[B S 14 C Red]Results". After "[N "
/// or "[NoHold" they only hold while this object lives. A text that really begins with a bracket doubles it.
class EmbeddedFlags {
public:
    EmbeddedFlags(DocData& document, std::string_view& text); // takes them off the text
    EmbeddedFlags(const EmbeddedFlags&) = delete;
    ~EmbeddedFlags();

private:
    DrawingState& state;
    std::optional<DrawingState> saved;
};

}
