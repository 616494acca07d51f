#pragma once
#include <functional>
#include <optional>
#include <QStringList>

class ReportDocument;

using TextRows = QList<QStringList>;
using RowAlignments = QList<QList<int>>; // of the same cells, in the values of TextAlign

/// The texts of a document: a row for each line of labels, with its cells from left to right, the empty ones too. A
/// text that a report has broken stands whole where it begins. A bound grid gives its own rows. Without a test, all
/// sections are taken.
TextRows DocumentTable(const ReportDocument& document, const std::function<bool(const QString& section)>& isWanted = {},
    RowAlignments* alignments = nullptr);

/// The bytes of a spreadsheet, in which numbers are numbers but "012345" is a text. None when it cannot hold so much.
std::optional<QByteArray> Spreadsheet(const TextRows& rows, const RowAlignments& alignments);
