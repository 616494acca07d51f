#include "core/Folders.h"
#include "terminal/windows/Appearance.h"
#include "terminal/windows/MainDialog.h"

int main(int argc, char** argv)
{
    const QApplication app(argc, argv);
    ApplyAppearance();
    MainDialog dialog(
        ProgramFolder(), QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation), MAKER_ADDRESS);
    dialog.show();
    return QApplication::exec();
}
