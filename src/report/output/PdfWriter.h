#pragma once
#include <optional>
#include <QStringList>

class ReportDocument;

struct PdfResult {
    std::optional<QByteArray> bytes;
    QString error; // why there are none
    QStringList missingPictures;
};

/// The document as the preview shows it, with its fonts embedded.
PdfResult MakePdf(const ReportDocument& document);
