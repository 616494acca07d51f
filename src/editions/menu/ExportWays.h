#pragma once
#include "report/output/ArvReportEnv.h"
#include <span>

/// One of the ways in which the menu writes a report to a file.
struct ExportWay {
    enum Content { Rows, TitleAndRows, Everything };
    const char *subMenu, *label; // without a sub-menu it stands in the menu itself
    CArvReportEnv::OutputKind kind;
    char separator;
    Content content;

    CArvReportEnv EnvironmentFor(const QString& key) const; // its file lies in Tmp, named after the key
};

std::span<const ExportWay> ExportWays();
