#pragma once
#include "report/style/Looks.h"

/// What new entities start from. The property dialogs leave here what the user chose last.
struct CReportEntitySettings {
    ReportFont font{"Times New Roman", 120};
    int alignment = TextAlign::Left;
    Stroke line, border;
    ShapeFill fill;
    Stroke columnLines{.on = false}, rowLines{.on = false};
    int unit = 1; // the last that a document was given; the grid's dialog reads 0 pixels, 1 inches, 2 centimetres
};

CReportEntitySettings& EntitySettings(); // each thread has its own
