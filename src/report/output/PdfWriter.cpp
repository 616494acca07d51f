#include "report/output/PdfWriter.h"
#include "report/drawing/PageCanvas.h"
#include "report/drawing/PictureFile.h"
#include "report/drawing/TextLayout.h"
#include "report/entities/ReportEntityGrid.h"
#include "report/output/PdfDevice.h"
#include "report/output/PdfPage.h"
#include "report/ReportDocument.h"
#include <QPainter>

namespace {

// libharu has no gradients: a picture of one row or column is stretched.
QImage Gradient(ColorRef from, ColorRef to, bool isVertical)
{
    constexpr int steps = 256;
    QImage row(steps, 1, QImage::Format_RGB32);
    QLinearGradient gradient(0, 0, steps, 0);
    gradient.setStops({{0, ToQColor(from)}, {1, ToQColor(to)}});
    QPainter(&row).fillRect(row.rect(), gradient);
    return isVertical ? row.transformed(QTransform().rotate(90)) : row;
}

class PdfCanvas : public PageCanvas {
public:
    explicit PdfCanvas(const ReportDocument& document) : document(document) {}

    PdfResult Make()
    {
        for (int number = 1; number <= std::max(document.GetPageCount(), 1); ++number) {
            page.emplace(file, document.GetPageMillimetres());
            if (const auto* objects = document.FindPage(number)) WalkPage(*objects, *this);
            page.reset();
        }
        const auto bytes = file.Bytes();
        return {bytes, bytes ? QString() : file.Error(), missing};
    }

private:
    void Fill(const PageRect& area, const Backdrop& ground) override
    {
        if (ground.mode == 'S') return page->Fill(area.ToQRect(), ground.color);
        QImage& gradient = gradients[{ground.gradientStart, ground.gradientEnd, ground.mode == 'R'}];
        if (gradient.isNull()) gradient = Gradient(ground.gradientStart, ground.gradientEnd, ground.mode == 'R');
        page->Image(area.ToQRect(), gradient);
    }

    void Figure(const QPainterPath& path, const Stroke& stroke, const ShapeFill& fill) override
    {
        if (fill.on) page->Fill(path, fill.color);
        if (stroke.IsDrawn()) page->Stroke(path, stroke.color, stroke.DrawnWidth(), DashPattern(stroke.style));
    }

    void Text(const PlacedText& text) override
    {
        std::optional<PdfPage::Scope> scope;
        if (text.overflows || text.rotation) scope.emplace(*page, text.Turn(), text.room.ToQRect());
        const TextLook& look = text.look;
        for (const PlacedText::Line& line : text.lines)
            page->Text(line.text, line.start, *look.face, QSizeF(look.pixels, look.pixels), look.color);
        for (const QRectF& rule : text.Rules()) page->Fill(rule, look.color);
    }

    void Image(const PageRect& area, const PictureFile& picture) override
    {
        page->Image(area.ToQRect(), picture.bitmap, picture.jpeg);
    }

    void MissingImage(const QString& name) override
    {
        if (!missing.contains(name)) missing << name;
    }

    void Grid(const PageRect& area, const BoundGrid& grid) override
    {
        PdfDevice device(*page, document.GetVirtualSize());
        QPainter painter(&device);
        grid.Print(painter, area.ToQRect());
    }

    const ReportDocument& document;
    PdfFile file;
    std::optional<PdfPage> page;
    std::map<std::tuple<ColorRef, ColorRef, bool>, QImage> gradients;
    QStringList missing;
};

}

PdfResult MakePdf(const ReportDocument& document)
{
    if (!libHaru().isComplete) return {{}, "Error: cannot create PdfDoc object ! ", {}};
    return PdfCanvas(document).Make();
}
