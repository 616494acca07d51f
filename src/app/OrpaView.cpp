#include "app/OrpaView.h"
#include "core/Folders.h"

COrpaView::COrpaView(COrpaDoc&) : picture(FindFile("ondalis.jpg")) { setWindowTitle("Image d'accueil"); }

void COrpaView::paintEvent(QPaintEvent*)
{
    if (picture.isNull()) return;
    QPainter painter(this);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawPixmap(rect(), picture);
}
