#include "devices/windows/OpenBoards.h"
#include "devices/windows/scripts/LuaArrayBoard.h"
#include "devices/windows/ToolSimulateur.h"

std::unique_ptr<Boards> OpenBoards(QWidget* parent, IBoardHost& host)
{
    const BoardSettings settings(1);
    if (settings.IsScript() && host.TakesScripts()) return std::make_unique<CLuaArrayBoard>(parent, host);
    if (settings.IsScript()) {
        host.LogLink("Tableau : " + settings.ini + " est un script, cette fenêtre demande un fichier .ini", false);
        return nullptr;
    }
    return std::make_unique<CTableauSerie>(settings, host, [&](const QString& title) {
        auto simulator = std::make_unique<CToolSimulateur>(settings.nbLines, settings.nbColumns, parent);
        simulator->setWindowTitle(title);
        simulator->show();
        return simulator;
    });
}
