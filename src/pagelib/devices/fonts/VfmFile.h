#pragma once
#include "pagelib/devices/fonts/FontDescription.h"
#include <optional>
#include <string_view>
#include <vector>

namespace tyx {

struct VCharacterDetails {
    int16_t code = -1;    // in the font's own encoding
    uint16_t unicode = 0; // 0 when it has none
    int16_t width = 0, widthY = 0;
    int16_t a = 0, b = 0, c = 0;
    int16_t llx = 0, lly = 0, urx = 0, ury = 0;
};

/// The contents of a metric file (".vfm"): the measures of a font whose outlines the reader of the PDF has.
struct VfmFile {
    FontDescription description;
    std::vector<VCharacterDetails> characters; // by ascending Unicode value

    static std::optional<VfmFile> Read(std::string_view bytes);
    std::string Write() const;
};

}
