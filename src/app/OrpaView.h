#pragma once
#include "image/RasterImage.h"
#include <QtWidgets>
class COrpaDoc;

/// The picture that fills the main frame at the start: "ondalis.jpg" in the home folder, else the one shipped. Ctrl+P
/// prints it.
class COrpaView : public QWidget {
public:
    explicit COrpaView(COrpaDoc& document);

protected:
    void paintEvent(QPaintEvent*) override;

private:
    bool Load(const QString& file);
    void Draw(QPaintDevice& device, QSize area) const;
    CRasterImage picture;
    QAction print;
};
