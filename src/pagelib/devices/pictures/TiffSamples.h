#pragma once
#include <optional>
#include <string_view>

namespace tyx {

/// What the samples of a TIFF mean, as far as FreeImage does not heed it.
struct TiffSamples {
    /// Of a page, from 1. None for an arrangement on which FreeImage would end the process.
    static std::optional<TiffSamples> Read(std::string_view bytes, int page);

    bool whiteIsZero = false;
    bool premultiplied = false; // the colours, by their alpha
};

}
