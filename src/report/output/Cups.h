#pragma once
#include <QMap>
#include <QString>

/// Hands a PDF to a printer of CUPS: the one named, else the default one, else the only one. It may take long.
/// The answer is what the user is to be told when the job was not accepted, and empty when it was.
QString SendToPrinter(
    const QString& printer, const QString& title, const QByteArray& pdf, const QMap<QString, QString>& options);
