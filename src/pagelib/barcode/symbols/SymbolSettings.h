#pragma once
#include <cstdint>
#include <string>

/// What a host chooses for a two-dimensional symbol. Rows and columns of 0 are left to the encoder.
namespace tyx {

struct DataMatrixSettings {
    static constexpr int ecc200 = 26;

    int encodingFormat = 1, eccType = ecc200, rows = 0, columns = 0, mirror = 0;
    std::int16_t border = 1;
};

struct Pdf417Settings {
    int errorLevel = -1, columns = 0, rows = 0;
};

struct AztecSettings {
    int flags = 0, control = 0, menu = 0, multipleSymbols = 1;
    std::string id{};
};

struct MaxiCodeFields {
    int mode = 0;
    std::string postalCode;
    int countryCode = 0, serviceClass = 0;
    std::string message;
    int symbolNumber = 0, symbolCount = 0;
};

}
