#pragma once
#include "pagelib/base/Geometry.h"
#include <string_view>

namespace tyx {

/// A code with an add-on is the sum of both. Of several bits, the first symbology that accepts the text is taken.
namespace BarcodeSymbology {
enum : std::uint32_t {
    Ean13 = 0x1,
    Ean8 = 0x2,
    Ean5 = 0x4,
    Ean2 = 0x8,
    UpcA = 0x10,
    Codabar = 0x20,
    Interleaved2Of5 = 0x40,
    Industrial2Of5 = 0x80,
    Code39 = 0x100,
    Code39Extended = 0x200,
    Code93 = 0x400,
    Code93Extended = 0x800,
    Code128 = 0x1000,
    Ean128 = 0x2000,
    Rm4scc = 0x4000,
    Postnet = 0x8000,
    Msi = 0x10000,
    UpcE = 0x20000,
    Code11 = 0x40000,
    Matrix2Of5 = 0x80000,
    Telepen = 0x100000,
    Isbn = 0x1000000,
    Identcode = 0x2000000,
    Leitcode = 0x4000000,
    Pzn = 0x8000000,
};
}

enum class TextPosition { Default, None, Below, Above };
enum class BarAlignment { Start, Centre, End };

/// A linear barcode as it is asked for.
struct BarParams {
    std::string_view text; // an add-on follows behind a blank or a plus sign
    std::uint32_t symbology = 0;
    bool autoChecksum = true;
    int narrow = 0, wide = 0; // modules, in the symbologies of two widths; 0 for 1 and 3
    TextPosition textPosition = TextPosition::Default, addOnTextPosition = TextPosition::Default;
    int angle = 0; // counter-clockwise, by quarters
    BarAlignment alignment = BarAlignment::Start;
    Color color = black;
};

}
