#pragma once

namespace tyx {

class Aztec;
class Bar2DBase;
class Barcode;
class DataMatrix;
class CTyxPicture;
class Frame;
class Line;
class MaxiCode;
class PDF417;
class PolyLine;
class Text;
class TyxObject;
class VChart;
class VEllipse;
class VPie;
class VPolygon;
class VRTF;
class VUdo;

/// What an object hands itself to: one operation for each class.
class ObjectExporter {
public:
    virtual ~ObjectExporter() = default;

    virtual void ExportChart(const VChart&) = 0;
    virtual void ExportRichText(const VRTF&) = 0;
    virtual void ExportAztec(const Aztec&); // unless a format tells these four apart, they go to the fifth
    virtual void ExportPDF417(const PDF417&);
    virtual void ExportMaxiCode(const MaxiCode&);
    virtual void ExportDataMatrix(const DataMatrix&);
    virtual void ExportBarcode2D(const Bar2DBase&) = 0;
    virtual void ExportBarcode(const Barcode&) = 0;
    virtual void ExportUdo(const VUdo&) = 0;
    virtual void ExportPicture(const CTyxPicture&) = 0;
    virtual void ExportText(const Text&) = 0;
    virtual void ExportPie(const VPie&) = 0;
    virtual void ExportEllipse(const VEllipse&) = 0;
    virtual void ExportFrame(const Frame&) = 0;
    virtual void ExportPolygon(const VPolygon&) = 0;
    virtual void ExportPolyLine(const PolyLine&) = 0;
    virtual void ExportLine(const Line&) = 0;
    virtual void ExportObject(const TyxObject&) = 0; // any other, such as a bookmark
};

}
