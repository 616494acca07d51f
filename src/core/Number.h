#pragma once
#include <QString>

/// Numbers read and print with a decimal point whatever the user's locale.

// As much of the text as reads as a number, after leading spaces; 0 when there is none.
int LeadingInt(QStringView text);       // held within 32 bits
double LeadingDouble(QStringView text); // "12.5e3 m" is 12500

int Saturated(qint64 value); // held within 32 bits: a time that wrapped round would read as a status

QString Digits(int value, int width); // at least so many, with zeros before them

/// Applies a printf-like format such as "%-ld", "%05d", "%.2lf" or "%-20s" to one value. Formats come from
/// report files and scripts, so they are read here and never reach printf: the first conversion that fits the
/// value is replaced, length letters are ignored, "%%" is a percent sign and everything else is copied.
QString FormatNumber(const QString& format, qint64 value);
QString FormatNumber(const QString& format, double value);
QString FormatText(const QString& format, const QString& text);
