#pragma once
#include "report/style/Looks.h"

/// A style text taken apart, so that its font can be changed and the rest kept.
struct FontSpec {
    explicit FontSpec(QStringView styleText);
    QString ToString(bool bracket) const; // "VCE 'Arial Narrow' S 10 B RGB 255 0 0"

    ReportFont font{"Arial Narrow", 9};
    QString otherTokens;
};
