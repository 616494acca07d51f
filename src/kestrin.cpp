#include "core/Folders.h"
#include "core/MissingScreen.h"
#include "core/Notify.h"
#include "terminal/windows/Appearance.h"
#include "terminal/windows/MainDialog.h"

static int Refuse()
{
    Notify("Aucun écran ne peut être ouvert.", "Kestrin", Icon::Error);
    return 1;
}

int main(int argc, char** argv)
{
    OnMissingScreen(Refuse);
    const QApplication app(argc, argv);
    OnMissingScreen(nullptr);
    ApplyAppearance();
    MainDialog dialog(
        ProgramFolder(), QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation), MAKER_ADDRESS);
    dialog.show();
    return QApplication::exec();
}
