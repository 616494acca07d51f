#pragma once
#include "HostDocument.h"
#include "Judges.h"
#include <QImage>

/// A folder in which ImageMagick makes pictures of four quarters: red and green above blue and yellow.
struct Pictures : Judges {
    /// `target` is a file's name, behind a format and a colon where that does not tell it. Answers the file's path.
    std::string Make(const std::string& target, const std::string& options = {}) const; // 64 by 32, at first

    QImage PdfPage(TyxHandle doc, int dpi, int page = 1) const; // as poppler shows a.pdf, which qpdf has checked
};

QImage PaintedPage(const HostDocument& doc, int dpi, bool printing = false); // the current one

/// The colours in the middle of the quarters of an area in centimetres, as letters: "RGBY". '?' for any other.
std::string Quarters(const QImage& page, int dpi, const QRectF& area);

std::string PackedDib(const std::string& bmpFile);
TyxStream StreamOf(TyxHandle doc, std::string_view bytes);
