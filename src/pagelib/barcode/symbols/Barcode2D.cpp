#include "pagelib/barcode/symbols/Barcode2D.h"
#include "pagelib/barcode/symbols/AztecEncoder.h"
#include "pagelib/barcode/symbols/DataMatrixEcc000.h"
#include "pagelib/barcode/symbols/DataMatrixEcc200.h"
#include "pagelib/barcode/symbols/MaxiCodeEncoder.h"
#include "pagelib/barcode/symbols/Pdf417Encoder.h"
#include "pagelib/devices/Dal.h"
#include <array>
#include <cmath>
#include <numbers>

namespace tyx {

namespace {

constexpr int unlimited = INT32_MAX;

/// From hundredths of a millimetre.
int ToUnits(int length, double dpi) { return Truncated(length * dpi / 2540 + 0.5); }

/// Data Matrix, PDF417 and Aztec.
class CGridBarcode final : public CBarcode {
public:
    CGridBarcode(ModuleMatrix modules, int quietZone, int rowHeight = 1)
        : CBarcode(std::move(modules)), quietZone(quietZone), rowHeight(rowHeight)
    {}

private:
    Size GetNaturalSize(Resolution) const override
    {
        return {modules.GetColumns() + 2 * quietZone, modules.GetRows() * rowHeight + 2 * quietZone};
    }

    int GetLargestModule() const override { return unlimited; }

    void Paint(Dal& device, Point origin, int module, Resolution) const override
    {
        const auto x = [&](int column) { return Plus(origin.x, (quietZone + column) * module); };
        const auto y = [&](int row) { return Plus(origin.y, (quietZone + row * rowHeight) * module); };
        std::vector<Rect> runs;
        for (int row = 0; row < modules.GetRows(); ++row)
            for (int column = 0; column < modules.GetColumns(); ++column) {
                const int first = column;
                while (column < modules.GetColumns() && modules.IsDark(row, column)) ++column;
                if (column > first) runs.push_back({x(first), y(row), x(column), y(row + 1)});
            }
        device.FillRects(runs, black);
    }

    const int quietZone, rowHeight; // modules
};

/// It has one size, whatever the room. Its measures are hundredths of a millimetre.
class CMaxiCodeBarcode final : public CBarcode {
public:
    explicit CMaxiCodeBarcode(ModuleMatrix modules) : CBarcode(std::move(modules)) {}

private:
    Size GetNaturalSize(Resolution dpi) const override { return {ToUnits(2725, dpi.x), ToUnits(2589, dpi.y)}; }
    int GetLargestModule() const override { return 1; }

    void Paint(Dal& device, Point origin, int, Resolution dpi) const override
    {
        const auto centreOf = [&](int row, int column) {
            constexpr double across = 87.93103448275862, down = 76.15050964311445;
            return Point{Plus(origin.x, ToUnits(int((column + 1 + row % 2 / 2.0) * across), dpi.x)),
                Plus(origin.y, ToUnits(int((row + 1) * down), dpi.y))};
        };
        const int level = device.SaveDC();
        PaintBullseye(device, centreOf(16, 14), dpi);
        Select(device, black);
        for (int row = 0; row < modules.GetRows(); ++row)
            for (int column = 0; column < modules.GetColumns(); ++column)
                if (modules.IsDark(row, column)) device.Polygon(Hexagon(centreOf(row, column), dpi));
        device.RestoreDC(level);
    }

    static void Select(Dal& device, Color color)
    {
        device.SelectPen({.color = color});
        device.SelectBrush(DalBrush::Solid(color));
    }

    static void PaintBullseye(Dal& device, Point centre, Resolution dpi)
    {
        Color color = black;
        for (const int radius : {387, 320, 253, 186, 118, 51}) {
            const int rx = ToUnits(radius, dpi.x), ry = ToUnits(radius, dpi.y);
            Select(device, color);
            device.Ellipse(Rect{centre.x, centre.y, centre.x, centre.y}.Adjusted(-rx, -ry, rx, ry));
            color ^= white;
        }
    }

    static std::array<Point, 6> Hexagon(Point centre, Resolution dpi)
    {
        constexpr int pitch = 87, gap = 18;
        const double width = ToUnits(pitch, dpi.x), half = (width - ToUnits(gap, dpi.x)) / 2;
        const double side = half / std::numbers::sqrt3;
        const double tip = (2 * width / std::numbers::sqrt3 - ToUnits(gap, dpi.y)) / 2;
        const auto at = [&](double dx, double dy) { return Point{Truncated(centre.x + dx), Truncated(centre.y + dy)}; };
        return {at(-half, -side), at(0, -tip), at(half, -side), at(half, side), at(0, tip), at(-half, side)};
    }
};

template <class Symbol> CreatedBarcode Create(Encoded<ModuleMatrix> encoded, auto... measures)
{
    if (!encoded) return encoded.error;
    return {std::make_unique<const Symbol>(std::move(encoded.value), measures...)};
}

int Aligned(int spare, int alignment) { return alignment == 0 ? spare / 2 : alignment == 2 ? spare : 0; }

}

bool CBarcode::Draw(Dal& device, const Rect& rect, int alignment, Resolution resolution) const
{
    const int module = FitModules({rect.Width(), rect.Height()}, resolution);
    if (module <= 0) return false;
    const Size size = ScaleToModule(module, resolution);
    const Point origin{Plus(rect.left, Aligned(rect.Width() - size.width, alignment & 3)),
        Plus(rect.top, Aligned(rect.Height() - size.height, alignment >> 2 & 3))};
    device.FillRects(std::array{Rect{0, 0, size.width, size.height}.Moved(origin.x, origin.y)}, white);
    Paint(device, origin, module, resolution);
    return true;
}

std::optional<Size> CBarcode::Measure(Size limit, int module, int dpi) const
{
    const Resolution resolution{double(dpi), double(dpi)};
    const auto toUnits = [&](int length) { return MulDiv(length, dpi, unitsPerInch); };
    const auto toLimit = [&](int length) { return toUnits(length) ? toUnits(length) : unlimited; };
    const Size room{toLimit(limit.width), toLimit(limit.height)};
    const int largest = FitModules(room, resolution);
    module = toUnits(module);
    if (module == 0) module = room == Size{unlimited, unlimited} ? ToUnits(35, dpi) : largest;
    module = std::min(module, GetLargestModule());
    if (module <= 0 || module > largest) return {};

    const Size size = ScaleToModule(module, resolution);
    const auto toLength = [&](double units) { return Truncated(std::ceil(units * unitsPerInch / dpi)); };
    return Size{toLength(size.width), toLength(size.height)};
}

int CBarcode::FitModules(Size limit, Resolution resolution) const
{
    const Size natural = GetNaturalSize(resolution);
    if (natural.width <= 0 || natural.height <= 0) return 0;
    return std::min({limit.width / natural.width, limit.height / natural.height, GetLargestModule()});
}

Size CBarcode::ScaleToModule(int module, Resolution resolution) const
{
    const Size natural = GetNaturalSize(resolution);
    return {natural.width * module, natural.height * module};
}

CreatedBarcode CreateDataMatrixBarcode(std::string_view text, const DataMatrixSettings& settings)
{
    if (text.size() >= 7784) return BarcodeError::TextTooLong;
    return Create<CGridBarcode>(settings.eccType == DataMatrixSettings::ecc200
                                    ? EncodeDataMatrixEcc200(text, settings.rows, settings.columns)
                                    : EncodeDataMatrixEcc000(text, settings),
        1);
}

CreatedBarcode CreatePDF417Barcode(std::string_view text, const Pdf417Settings& settings)
{
    if (text.empty()) return BarcodeError::None;
    return Create<CGridBarcode>(EncodePDF417(text, settings), 2, pdf417RowHeight);
}

CreatedBarcode CreateAztecBarcode(std::string_view text, const AztecSettings& settings)
{
    if (text.empty()) return BarcodeError::None;
    return Create<CGridBarcode>(EncodeAztec(text, settings), 0);
}

CreatedBarcode CreateMaxiCodeBarcode(std::string_view carrierMessage)
{
    const auto fields = ReadCarrierMessage(carrierMessage);
    if (!fields) return fields.error;
    return CreateMaxiCodeBarcodeEx(fields.value);
}

CreatedBarcode CreateMaxiCodeBarcodeEx(const MaxiCodeFields& fields)
{
    return Create<CMaxiCodeBarcode>(EncodeMaxiCode(fields));
}

}
