#pragma once
#include <QStringList>

/// The text of an exchange file, so written that LineReader, and older programs, read back what was meant.
///
///     LineWriter lines;
///     lines.WriteHeader("licencies");
///     lines.WriteRow({"555", "ROY", "Eva"});
///     if (!lines.Save(path)) Notify("Le fichier d'Exportation ne peut pas être créé ! ");
class LineWriter {
public:
    void WriteHeader(const QString& section);                       // [section]
    void WriteValue(const QString& value = {});                     // a line of its own
    void WriteRow(const QStringList& fields, bool isClosed = true); // a;b;c; or else a;b;c
    bool Save(const QString& path) const; // in Windows-1252; the old file stays when that fails
    bool SaveAndTell(const QString& path, const QString& caption) const; // the user, how it went

private:
    QString text;
};
