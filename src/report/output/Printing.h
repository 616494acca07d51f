#pragma once
#include <QMap>
#include <QPageRanges>
#include <QPageSize>

class ReportDocument;

/// Where and how a document is printed.
struct PrintJob {
    QString printer{};                // empty for the default one, or the only one
    QString file{};                   // a PDF file that takes the place of a printer
    QPageRanges pages{};              // empty for all
    QMap<QString, QString> options{}; // in the words of CUPS: "copies" "2", "sides" "two-sided-long-edge"
};

QPageSize PaperOf(const ReportDocument& document); // upright

/// Prints on the document's paper. The printer gets the job only when it is whole. A failure is told.
bool PrintDocument(const ReportDocument& document, const PrintJob& job = {});

/// The same in silence, for any thread: the reason why it failed, or nothing.
QString SubmitDocument(const ReportDocument& document, const PrintJob& job);
