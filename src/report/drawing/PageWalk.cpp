#include "report/drawing/PageWalk.h"
#include "report/drawing/PainterCanvas.h"
#include "report/entities/DiagramEntityContainer.h"

void WalkPage(const CDiagramEntityContainer& page, PageCanvas& canvas)
{
    for (const CDiagramEntity* entity : page.GetData())
        if (entity->visible && entity->printable) entity->Draw(canvas);
}

void PaintPage(QPainter& painter, const CDiagramEntityContainer& page, const ScreenView& view)
{
    PainterCanvas canvas(painter);
    canvas.view = view;
    for (const CDiagramEntity* entity : page.GetData())
        if (entity->visible) entity->Draw(canvas);
}
