#include "pagelib/preview/windows/SheetPainter.h"
#include "pagelib/devices/DalWin.h"
#include "pagelib/export/PagePainter.h"
#include "pagelib/preview/RulerTicks.h"
#include "pagelib/preview/windows/Preview.h"
#include <QPainter>

namespace tyx {

namespace {

using enum PreviewModel::Direction;

constexpr QRgb deskColor = 0x808080, majorGridColor = 0x808080, minorGridColor = 0xC0C0C0;

/// All in pixels from the corner of the page.
class Sheet {
public:
    Sheet(QPainter& painter, const QRect& area, const PreviewState& state) : painter(painter), area(area), state(state)
    {}

    void PaintGrid(int digitWidth) const
    {
        const QRect onPaper = area & QRect(0, 0, EdgeOf(Horizontal), EdgeOf(Vertical));
        for (const auto direction : {Horizontal, Vertical}) {
            const bool isVertical = direction == Vertical;
            const RulerScale scale{isVertical, state.inInches, state.model.GetZoomedDpi(direction), digitWidth};
            const int from = isVertical ? onPaper.top() : onPaper.left();
            const int to = isVertical ? onPaper.bottom() : onPaper.right();
            for (const RulerTick& line : GridLines(scale, from, to + 1)) {
                if (line.at == 0) continue;
                const QRect place = isVertical ? QRect(area.left(), line.at, area.width(), 1)
                                               : QRect(line.at, area.top(), 1, area.height());
                const QColor color(line.kind == RulerTick::Label ? majorGridColor : minorGridColor);
                Fill(place & onPaper, {color, Qt::Dense4Pattern}); // dots that keep their places when it scrolls
            }
        }
    }

    void PaintSurroundings() const
    {
        const int right = EdgeOf(Horizontal), bottom = EdgeOf(Vertical);
        for (const QRect& desk : QRegion(area) - QRect(0, 0, right, bottom)) Fill(desk, QColor(deskColor));
        for (const QRect& edgeOrShadow : {QRect(right, 0, 1, bottom),
                 QRect(0, bottom, right + 1, 1),
                 QRect(right + 1, 2, 2, bottom),
                 QRect(2, bottom + 1, right + 1, 2)})
            Fill(edgeOrShadow, Qt::black);
    }

    /// In the pixels that the screen really has, so that lines, bars and pictures are sharp on a dense one.
    void PaintObjects(DocData& document) const
    {
        constexpr int overhang = 2; // of smoothed edges, beyond an object's rectangle
        const double density = painter.device()->devicePixelRatio();
        const QRect dense = QTransform::fromScale(density, density).mapRect(area);
        const TyxError before = document.lastError; // painting is no call of the host's
        painter.save();
        painter.scale(1 / density, 1 / density);
        painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
        try {
            DalWin device(painter);
            WYSIWYG context(&document, device, {.zoom = state.model.GetScale() * density});
            const Rect part{dense.left(), dense.top(), dense.right(), dense.bottom()};
            PaintPage(context, part.Grown(overhang), [&] { return !document.closing; });
        } catch (const std::exception&) { // out of memory, which must not pass through Qt: the rest stays blank
        }
        painter.restore();
        document.lastError = before;
    }

private:
    int EdgeOf(PreviewModel::Direction direction) const
    {
        const double pixels = state.model.Along(direction).page * state.model.GetZoomedDpi(direction) / unitsPerInch;
        return std::max(Truncated(pixels + 0.5), 0);
    }

    void Fill(const QRect& rect, const QBrush& brush) const { painter.fillRect(rect & area, brush); }

    QPainter& painter;
    const QRect area;
    const PreviewState& state;
};

}

void PaintSheet(QPainter& painter, const QRect& area, const Preview& preview, int digitWidth)
{
    const PreviewState& state = preview.GetState();
    DocData& document = preview.GetDocument();
    const QPoint offset(state.model.X().GetOffset(), state.model.Y().GetOffset());
    painter.setClipRect(area);
    painter.fillRect(area, Qt::white);
    painter.translate(-offset);

    // What reaches beyond the paper is seen on the desk, unless the grid lies on top.
    const Sheet sheet(painter, area.translated(offset), state);
    const bool gridOnTop = state.gridVisible && state.gridOnTop;
    if (state.gridVisible && !gridOnTop) sheet.PaintGrid(digitWidth);
    if (document.settings.paperView && !gridOnTop) sheet.PaintSurroundings();
    sheet.PaintObjects(document);
    if (gridOnTop) sheet.PaintGrid(digitWidth);
    if (document.settings.paperView && gridOnTop) sheet.PaintSurroundings();
}

}
