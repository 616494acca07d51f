#include "devices/board/BoardDriverDll.h"
#include "core/Folders.h"
#include "core/Number.h"
#include "core/Text1252.h"
#include "devices/board/BoardOutput.h"
#include "devices/board/BoardSettings.h"
#include <QCoreApplication>

static void TellProgramFolder(const DriverLibrary& library)
{
    if (auto* call = library.Find(DRIVER_FUNCTION(SetPathApp))) call(QFile::encodeName(ProgramFolder()).toStdString());
}

bool StartBoardDriver(const DriverLibrary& library, std::initializer_list<const char*> functions)
{
    const auto has = [&](const char* name) { return library.Has(name); };
    const auto common = {"GetMarque", "GetModele", "GetCode", "GetConfig", "GetVersionDll"};
    if (!std::ranges::all_of(common, has) || !std::ranges::all_of(functions, has)) return false;
    TellProgramFolder(library);
    if (auto* call = library.Find(DRIVER_FUNCTION(InitDll)))
        call(QFile::encodeName(QCoreApplication::applicationFilePath()));
    return true;
}

BoardDriverDll::BoardDriverDll(const QString& name)
    : library(boardFolder, name),
      link([this](int line) { Call(DRIVER_FUNCTION(Refresh), &link, line, line); }),
      name(name)
{}

bool BoardDriverDll::Load()
{
    if (StartBoardDriver(library, {"SetMatrix", "SetText", "Refresh", "Clear"})) return true;
    errorText = "Erreur : Ouverture de la DLL " + name + " Impossible !";
    return false;
}

bool BoardDriverDll::Connect(const QString& configuration)
{
    const QStringList fields = configuration.split(':');
    if (fields[0] == "IP" && fields.size() > 3) {
        Call(DRIVER_FUNCTION(SetSocket), fields[1] == "TCP" ? 0 : 1, To1252(fields[2]), LeadingInt(fields[3]));
        return true;
    }
    const bool isPath = configuration.startsWith('/');
    if (fields.size() < 6 || !(isPath || configuration.startsWith("COM", Qt::CaseInsensitive))) {
        errorText = "Tableau : liaison incorrecte « " + configuration + " »";
        return false;
    }
    const qsizetype ofPort = isPath ? fields.size() - 5 : 1; // the path of a USB socket has colons of its own
    const QStringList line = fields.mid(ofPort);
    const bool isOpen = link.Open({fields.first(ofPort).join(':'), line[0], line[1], line[2], line[3], line[4]});
    errorText = link.GetErrorText();
    return isOpen;
}

QString BoardDriverDll::GetMarque() const
{
    DriverBuffer brand;
    Call(DRIVER_FUNCTION(GetMarque), brand);
    return brand.Text();
}

void BoardDriverDll::SetConfig(void* parent) const
{
    TellProgramFolder(library); // where it keeps what is chosen
    Call(DRIVER_FUNCTION(SetConfig), parent);
}

void BoardDriverDll::SetMatrix(int lines, int columns, int option)
{
    nbLines = lines;
    Call(DRIVER_FUNCTION(SetMatrix), lines, columns, option);
}

void BoardDriverDll::SetText(int line, int column, const QString& text)
{
    nbLines = std::max(nbLines, line);
    Call(DRIVER_FUNCTION(SetText), &link, line, column, To1252(text));
}

int BoardDriverDll::LastLine(int last) const { return std::min(last < 0 ? nbLines : last, BoardOutput::farthest); }

void BoardDriverDll::Clear(int first, int last)
{
    Call(DRIVER_FUNCTION(Clear), &link, first, link.HasPort() ? LastLine(last) : last);
}

// One that finds its own way to the board keeps its own pace.
void BoardDriverDll::Refresh(int first, int last)
{
    if (!link.HasPort()) return Call(DRIVER_FUNCTION(Refresh), &link, first, last);
    for (int line = std::max(first, 1); line <= LastLine(last); ++line) link.SendLine(line);
}

void BoardDriverDll::SpecialCommands(const QString& command) const
{
    Call(DRIVER_FUNCTION(SpecialCommands), To1252(command).toStdString());
}
