#pragma once
#include "pagelib/core/objects/Bar2DBase.h"

/// The four kinds of two-dimensional symbol: each adds its settings, and their place in its record.
namespace tyx {

class DataMatrix final : public Bar2DBase {
public:
    DataMatrix(const DocData& document, const Rect& requested, std::string_view data);
    explicit DataMatrix(const StreamContext& in);

    void Write(const StreamContext& out) const override;
    void ExportTo(ObjectExporter& exporter) const override { exporter.ExportDataMatrix(*this); }

    DataMatrixSettings settings;

private:
    CreatedBarcode CreateSymbol() const override { return CreateDataMatrixBarcode(data, settings); }
};

class MaxiCode final : public Bar2DBase {
public:
    MaxiCode(const DocData& document, const Rect& requested, std::string_view data);
    MaxiCode(const DocData& document, const Rect& requested, MaxiCodeFields fields);
    explicit MaxiCode(const StreamContext& in);

    void Write(const StreamContext& out) const override;
    void ExportTo(ObjectExporter& exporter) const override { exporter.ExportMaxiCode(*this); }

    MaxiCodeFields fields; // they count when there are no data

private:
    CreatedBarcode CreateSymbol() const override;
};

class PDF417 final : public Bar2DBase {
public:
    PDF417(const DocData& document, const Rect& requested, std::string_view data);
    explicit PDF417(const StreamContext& in);

    void Write(const StreamContext& out) const override;
    void ExportTo(ObjectExporter& exporter) const override { exporter.ExportPDF417(*this); }

    Pdf417Settings settings;

private:
    CreatedBarcode CreateSymbol() const override { return CreatePDF417Barcode(data, settings); }
};

class Aztec final : public Bar2DBase {
public:
    Aztec(const DocData& document, const Rect& requested, std::string_view data);
    explicit Aztec(const StreamContext& in);

    void Write(const StreamContext& out) const override;
    void ExportTo(ObjectExporter& exporter) const override { exporter.ExportAztec(*this); }

    AztecSettings settings;

private:
    CreatedBarcode CreateSymbol() const override { return CreateAztecBarcode(data, settings); }
};

}
