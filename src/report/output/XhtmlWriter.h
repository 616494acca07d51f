#pragma once
#include <QString>

class ReportDocument;

/// A web page with the texts of a document at their places, on the grounds that make them readable. A bound grid is a
/// table.
QByteArray MakeXhtml(const ReportDocument& document, const QString& title);
