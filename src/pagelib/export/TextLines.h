#pragma once
#include "pagelib/core/objects/Text.h"
#include "pagelib/devices/fonts/DalFont.h"

namespace tyx {

/// Breaks plain texts where a device does, but goes on below their boxes. Lengths are the document's.
class TextLines {
public:
    struct Line {
        std::string_view text; // in the object
        int width;
    };

    explicit TextLines(int layoutDpi) : dpi(layoutDpi) {}

    const std::vector<Line>& Break(const Text& text); // until the next call
    int GetLineHeight() const;                        // of the last text

private:
    const int dpi;
    TextFont font;
    std::shared_ptr<const DalFont> layoutFont;
    std::vector<Line> lines;
};

}
