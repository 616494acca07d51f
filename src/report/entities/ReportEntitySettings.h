#pragma once
#include "report/style/Looks.h"

/// What new entities start from. The property dialogs leave here what the user chose last.
struct CReportEntitySettings {
    ReportFont font{"Times New Roman", 120};
    int alignment = TextAlign::Left;
    Stroke line, border;
    ShapeFill fill;
    Stroke columnLines{.on = false}, rowLines{.on = false};
};

CReportEntitySettings& EntitySettings(); // each thread has its own
