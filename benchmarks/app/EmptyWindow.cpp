// What the start of the program is compared with: EmptyWindow DATABASE [-menu]
#include <QtWidgets>
#include <sqlite3.h>

static const char* const preloaded[] = {"Activite",
    "Entite",
    "Saison",
    "Embarcation",
    "Age",
    "Categorie",
    "Nation",
    "Comite_reg",
    "Comite_dep",
    "Division",
    "Liste_Bateaux_Validite"};

int main(int argc, char** argv)
{
    QApplication app(argc, argv);
    QMainWindow window;
    if (app.arguments().contains("-menu")) {
        window.menuBar()->addMenu("Fichier");
        window.addToolBar("Outils")->addAction("Quitter");
    }
    window.showMaximized();

    sqlite3* database = nullptr;
    sqlite3_open(app.arguments().value(1).toUtf8(), &database);
    for (const char* table : preloaded)
        if (sqlite3_exec(database, QByteArray("Select * From ") + table, nullptr, nullptr, nullptr) != SQLITE_OK)
            return 1;
    sqlite3_close(database);
    QMetaObject::invokeMethod(&window, &QWidget::close, Qt::QueuedConnection);
    return app.exec();
}
