#include "exchange/LineWriter.h"
#include "core/Folders.h"
#include "core/Notify.h"
#include "core/Text1252.h"
#include "exchange/LineReader.h"

void LineWriter::WriteHeader(const QString& section) { text += "[" + section + "]\r\n"; }

void LineWriter::WriteValue(const QString& value)
{
    QString line = value.trimmed();
    for (const char* lineBreak : {"\r\n", "\n", "\r"}) line.replace(lineBreak, "<BR>");
    if (line.startsWith('#')) line.replace(0, 1, "N°"); // else a comment
    text += line + "\r\n";
}

void LineWriter::WriteRow(const QStringList& fields, bool isClosed)
{
    QString row;
    for (QString field : fields) row += field.replace(';', ',') + ";";
    if (LineReader::HeaderName(row)) row[0] = '(';
    if (!isClosed && !fields.isEmpty() && !fields.last().isEmpty()) row.chop(1); // an empty last field needs its end
    WriteValue(row);
}

bool LineWriter::Save(const QString& path) const { return SaveFile(path, To1252(text)); }

bool LineWriter::SaveAndTell(const QString& path, const QString& caption) const
{
    const bool isSaved = Save(path);
    if (isSaved) Notify("Le Fichier " + path + " a été généré avec succes ! ", caption);
    else Notify("Le fichier " + path + " ne peut pas être créé ! ", caption, Icon::Error);
    return isSaved;
}
