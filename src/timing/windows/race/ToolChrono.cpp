#include "timing/windows/race/ToolChrono.h"

CToolChrono::CToolChrono(QWidget* parent) : FloatingBar(1027, parent)
{
    profileSection = "TOOLSBOXCHRONO";
    SetInfoText("Chrono ...");
    log.setMinimumSize(300, 175);
    log.lines.setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
    Build("Informations Course", &log);
    AddAnchor(Wide | High, &log);
}
