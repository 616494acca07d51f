#pragma once
#include <QString>

class ReportDocument;
struct CArvReportEnv;

/// A document as a file, with what is visible and printable. A failure is told once, and the old file stays.

bool WritePdf(const ReportDocument& document, const QString& path); // a missing picture is told and left out
bool WriteXhtml(const ReportDocument& document, const QString& path);
bool WriteXls(const ReportDocument& document, const QString& path);

bool SaveDocument(const ReportDocument& document, const QString& path); // ".htm(l)", ".xls"; any other name is a PDF

/// The labels of the chosen sections as a table: a text in Windows-1252, a web page or a spreadsheet. The user is told
/// where it is, or that there is no row.
bool ExportDocument(const ReportDocument& document, const CArvReportEnv& environment);
