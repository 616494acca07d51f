#pragma once
#include "report/output/PdfFile.h"
#include "report/style/Looks.h"
#include <QPainterPath>
#include <QTransform>

/// One page of a PDF, drawn in pixels of the page from its top left corner.
class PdfPage {
public:
    PdfPage(PdfFile& file, QSizeF millimetres);
    ~PdfPage() { LeaveText(); }

    /// While it lives, what is drawn is transformed, and cut to a rectangle that is not.
    class Scope {
    public:
        Scope(PdfPage& page, const QTransform& transform, const std::optional<QRectF>& clip = {});
        Scope(const Scope&) = delete;
        ~Scope();

    private:
        PdfPage& page;
        std::pair<ColorRef, HPDF_Font> before;
    };

    void Fill(const QRectF& area, ColorRef color);
    void Fill(const QPainterPath& path, ColorRef color);
    void Stroke(const QPainterPath& path, ColorRef color, double width, const QList<qreal>& dashes);
    void Text(const QString& line, QPointF start, const Typeface& face, QSizeF size, ColorRef color); // of its font
    void Image(const QRectF& area, const QImage& bitmap, const QByteArray& jpeg = {});

private:
    void Trace(const QPainterPath& path);
    void Outlines(const QString& line, QPointF start, const Typeface& face, QSizeF size, ColorRef color);
    void Concat(const QTransform& transform);
    void SetFill(ColorRef color);
    void LeaveText();

    const LibHaru& haru = libHaru();
    PdfFile& file;
    HPDF_Page page;
    ColorRef fill = 0;
    HPDF_Font font = nullptr;
    bool isInText = false; // texts that follow each other share one text object
};
