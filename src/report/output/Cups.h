#pragma once
#include <QMap>
#include <QString>

/// False when the print server hangs or is out of reach: whoever then asks Qt for the printers waits for ever. Without a
/// server Qt answers at once that there are none.
bool PrintServerAnswers();

/// Hands a PDF to a printer of CUPS: the one named, else the default one, else the only one. It may take long.
/// The answer is what the user is to be told when the job was not accepted, and empty when it was.
QString SendToPrinter(
    const QString& printer, const QString& title, const QByteArray& pdf, const QMap<QString, QString>& options);
