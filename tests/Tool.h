#pragma once
#include <QString>

/// What an independent program prints: "pdftotext FILE -". It gets the file under that name and as its standard input.
/// The test fails when the program does.
QByteArray ToolOutput(const QString& command, const QString& file = "/dev/null");
