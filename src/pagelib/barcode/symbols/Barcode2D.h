#pragma once
#include "pagelib/barcode/symbols/Encoded.h"
#include "pagelib/barcode/symbols/ModuleMatrix.h"
#include "pagelib/barcode/symbols/SymbolSettings.h"
#include "pagelib/base/Geometry.h"
#include <memory>
#include <optional>
#include <string_view>

namespace tyx {

class Dal;

/// An encoded two-dimensional symbol with its quiet zone: black on white, in modules of whole device units.
///
///     if (const auto symbol = CreateDataMatrixBarcode("123456", {})) symbol.value->Draw(device, rect, 0, {600, 600});
class CBarcode {
public:
    struct Resolution {
        double x, y; // units in an inch
    };

    virtual ~CBarcode() = default;

    /// As large as a rectangle of the device allows; false when that is too small. The alignment's two low bits are
    /// 1 for left and 2 for right, the next two likewise for top and bottom; 0 centres.
    bool Draw(Dal& device, const Rect& rect, int alignment, Resolution resolution) const;

    /// In a document's lengths: the size with that module or, for 0, the largest one within the limits. A side of 0
    /// has no limit; without any, a module is 0.35 mm. None when a limit cannot be kept.
    std::optional<Size> Measure(Size limit, int module, int dpi) const;

protected:
    explicit CBarcode(ModuleMatrix modules) : modules(std::move(modules)) {}

    virtual Size GetNaturalSize(Resolution resolution) const = 0; // with modules of one unit
    virtual int GetLargestModule() const = 0;
    virtual void Paint(Dal& device, Point origin, int module, Resolution resolution) const = 0;

    const ModuleMatrix modules;

private:
    int FitModules(Size limit, Resolution resolution) const;
    Size ScaleToModule(int module, Resolution resolution) const;
};

/// PDF417 and Aztec have no symbol for an empty text, and no error either.
using CreatedBarcode = Encoded<std::unique_ptr<const CBarcode>>;

CreatedBarcode CreateDataMatrixBarcode(std::string_view text, const DataMatrixSettings& settings);
CreatedBarcode CreatePDF417Barcode(std::string_view text, const Pdf417Settings& settings);
CreatedBarcode CreateAztecBarcode(std::string_view text, const AztecSettings& settings);
CreatedBarcode CreateMaxiCodeBarcode(std::string_view carrierMessage);
CreatedBarcode CreateMaxiCodeBarcodeEx(const MaxiCodeFields& fields);

}
