#pragma once
#include <memory>
#include <QPaintDevice>
#include <QSize>

class PdfPage;

/// Lets what can only draw with a QPainter, as the program's grids, draw on a page of a PDF. Brushes are plain
/// colours, and clips are rectangles.
class PdfDevice : public QPaintDevice {
public:
    PdfDevice(PdfPage& page, QSize pixels);
    ~PdfDevice() override;
    QPaintEngine* paintEngine() const override { return engine.get(); }

private:
    int metric(PaintDeviceMetric which) const override;

    std::unique_ptr<QPaintEngine> engine;
    QSize pixels;
};
