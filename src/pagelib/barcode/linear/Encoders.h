#pragma once
#include "pagelib/barcode/linear/BarWriter.h"

/// The symbologies, by the file that holds them.
namespace tyx {

BarEncoder EncodeEan8, EncodeEan13, EncodeUpcA, EncodeUpcE, EncodeIsbn, EncodeEan2, EncodeEan5; // Ean.cpp
BarEncoder EncodeCode39, EncodeCode39Extended, EncodePzn, EncodeCode93, EncodeCode93Extended;   // Code39.cpp
BarEncoder EncodeCode128, EncodeEan128;                                                         // Code128.cpp
BarEncoder EncodeInterleaved, EncodeIndustrial, EncodeMatrix, EncodeIdentcode, EncodeLeitcode;  // TwoOfFive.cpp
BarEncoder EncodePostnet, EncodeRm4scc;                                                         // PostalCodes.cpp
BarEncoder EncodeCodabar, EncodeCode11, EncodeMsi, EncodeTelepen;                               // PlainCodes.cpp

bool EncodeWithAddOn(BarWriter& out, std::string_view text, BarEncoder& main, BarEncoder& addOn); // Ean.cpp

}
