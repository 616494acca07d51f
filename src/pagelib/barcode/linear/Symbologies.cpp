#include "pagelib/barcode/linear/Symbologies.h"
#include "pagelib/barcode/linear/Encoders.h"

namespace tyx {

namespace {

using namespace BarcodeSymbology;
using enum TextPosition;

struct Symbology {
    std::uint32_t mask;
    BarEncoder& encode;
    TextPosition usualTextPosition = Below;
    bool writesItsText = false;
};

template <BarEncoder& main, BarEncoder& addOn> bool WithAddOn(BarWriter& out, std::string_view text)
{
    return EncodeWithAddOn(out, text, main, addOn);
}

constexpr Symbology symbologies[] = {
    {Ean8, EncodeEan8, Below, true},
    {Ean13, EncodeEan13, Below, true},
    {UpcA, EncodeUpcA, Below, true},
    {UpcE, EncodeUpcE, Below, true},
    {Isbn, EncodeIsbn, Below, true},
    {Interleaved2Of5, EncodeInterleaved},
    {Industrial2Of5, EncodeIndustrial},
    {Matrix2Of5, EncodeMatrix},
    {Codabar, EncodeCodabar},
    {Pzn, EncodePzn},
    {Code39, EncodeCode39},
    {Code93, EncodeCode93},
    {Code128, EncodeCode128},
    {Ean128, EncodeEan128},
    {Rm4scc, EncodeRm4scc, None},
    {Postnet, EncodePostnet, None},
    {Msi, EncodeMsi},
    {Ean13 | Ean5, WithAddOn<EncodeEan13, EncodeEan5>, Below, true},
    {Ean13 | Ean2, WithAddOn<EncodeEan13, EncodeEan2>, Below, true},
    {UpcA | Ean5, WithAddOn<EncodeUpcA, EncodeEan5>, Below, true},
    {UpcA | Ean2, WithAddOn<EncodeUpcA, EncodeEan2>, Below, true},
    {Ean8 | Ean5, WithAddOn<EncodeEan8, EncodeEan5>, Below, true},
    {Ean8 | Ean2, WithAddOn<EncodeEan8, EncodeEan2>, Below, true},
    {UpcE | Ean5, WithAddOn<EncodeUpcE, EncodeEan5>, Below, true},
    {UpcE | Ean2, WithAddOn<EncodeUpcE, EncodeEan2>, Below, true},
    {Isbn | Ean5, WithAddOn<EncodeIsbn, EncodeEan5>, Below, true},
    {Ean2, EncodeEan2, Above},
    {Ean5, EncodeEan5, Above},
    {Identcode, EncodeIdentcode, None},
    {Leitcode, EncodeLeitcode, None},
    {Code39Extended, EncodeCode39Extended},
    {Code93Extended, EncodeCode93Extended},
    {Code11, EncodeCode11},
    {Telepen, EncodeTelepen},
};

}

std::optional<Bars> EncodeBars(const BarParams& params)
{
    if (params.text.empty()) return {};
    for (const auto& [mask, encode, usualTextPosition, writesItsText] : symbologies) {
        if ((params.symbology & mask) != mask) continue;
        BarWriter out(params, usualTextPosition);
        if (writesItsText ? encode(out, params.text) : out.WriteWithText(encode, params.text, out.textPosition))
            return std::move(out.code);
    }
    return {};
}

}
