#include "timing/windows/race/ToolChrono.h"

CToolChrono::CToolChrono(QWidget* parent) : FloatingBar(1027, parent)
{
    profileSection = "TOOLSBOXCHRONO";
    SetInfoText("Chrono ...");
    log.setMinimumSize(300, 150);
    log.lines.setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
    Build("Informations Course", &log);
    AddAnchor(Wide | High, &log);
}

bool CToolChrono::event(QEvent* event)
{
    const bool isHandled = FloatingBar::event(event);
    const QEvent::Type type = event->type();
    if (type == QEvent::Show || type == QEvent::Hide || type == QEvent::Move || type == QEvent::Resize) onPlaced();
    return isHandled;
}
