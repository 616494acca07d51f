#pragma once
#include "report/output/DocumentTable.h"

/// A web page with the texts of a document at their places, on the grounds that make them readable. A bound grid is a
/// table.
QByteArray MakeXhtml(const ReportDocument& document, const QString& title);

QByteArray MakeXhtmlTable(const TextRows& rows, const QString& title); // a web page that is only that table
