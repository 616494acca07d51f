#include "devices/board/LineDriver.h"
#include "core/Notify.h"
#include "core/Text1252.h"
#include "devices/board/BoardDriverDll.h"
#include "devices/board/BoardSettings.h"

LineDriver::LineDriver(const QString& name, Clock clock)
    : link([this](int line) { library.Find(DRIVER_FUNCTION(Affiche))(&link, line); }, std::move(clock)),
      name(name),
      library(boardFolder, name)
{}

bool LineDriver::Bind()
{
    if (StartBoardDriver(library, {"PreAffiche", "Affiche", "Efface"})) return true;
    if (!library.IsLoaded())
        Notify("Erreur Ouverture de la Librairie " + name + "\n" + library.GetErrorText(),
            "Erreur Exécution",
            Icon::Error);
    Notify("La DLL du tableau ne peut pas se charger (Vieille version).", "ONDALIS", Icon::Warning);
    return false;
}

QString& LineDriver::Line(int line)
{
    if (lines.size() < line) lines.resize(line);
    return lines[line - 1];
}

void LineDriver::PutText(const QString& text, int line, int column)
{
    QString given = text;
    if (mirror && line == 1)
        for (QChar& letter : given) letter = letter.toUpper(); // one by one: none may become two
    const QByteArray bytes = To1252(given);
    QString& kept = Line(line);
    kept = kept.leftJustified(column - 1 + bytes.size()).replace(column - 1, bytes.size(), FromPlain1252(bytes));
    library.Find(DRIVER_FUNCTION(PreAffiche))(&link, bytes.toStdString(), line, column);
}

void LineDriver::SendLine(int line)
{
    link.SendLine(line);
    if (mirror) mirror(lines);
}

// The driver's own erasing sends at once, so on a busy port blanks take their turn like any text.
void LineDriver::EraseLine(int line)
{
    const QString blanks(std::max<qsizetype>(Line(line).size(), 1), ' ');
    if (link.IsBusy()) {
        PutText(blanks, line, 1);
        return SendLine(line);
    }
    Line(line) = blanks;
    library.Find(DRIVER_FUNCTION(Efface))(&link, line);
    if (mirror) mirror(lines);
}

QString LineDriver::GetDriverCode() const
{
    DriverBuffer code;
    library.Find(DRIVER_FUNCTION(GetCode))(code);
    return code.Text();
}
