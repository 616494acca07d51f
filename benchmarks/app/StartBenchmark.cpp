// How long the program takes to start and end over 100,000 licensees, beside a program that shows an empty window and reads
// the same tables with the bare library; and beside the same with the first menu and tool bar, which cost it the fonts.
#include <benchmark/benchmark.h>
#include <QtWidgets>
#include <sqlite3.h>

namespace {

const char* const preloaded[] = {"Activite",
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

QString Database() { return qEnvironmentVariable("ONDALIS_HOME") + "/Database/ondalis.db3"; }

void Execute(const QByteArray& statement)
{
    sqlite3* database = nullptr;
    sqlite3_open(Database().toUtf8(), &database);
    if (sqlite3_exec(database, statement, nullptr, nullptr, nullptr) != SQLITE_OK)
        qFatal("%s", sqlite3_errmsg(database));
    sqlite3_close(database);
}

int RunBaseline(bool withMenu)
{
    QMainWindow window;
    if (withMenu) {
        window.menuBar()->addMenu("Fichier");
        window.addToolBar("Outils")->addAction("Quitter");
    }
    window.showMaximized();
    for (const char* table : preloaded) Execute(QByteArray("Select * From ") + table);
    QMetaObject::invokeMethod(&window, &QWidget::close, Qt::QueuedConnection);
    return QApplication::exec();
}

void Start(benchmark::State& state, const QString& program, const QStringList& arguments)
{
    for (auto _ : state) {
        QProcess process;
        process.start(program, arguments);
        if (!process.waitForFinished() || process.exitCode() != 0) state.SkipWithError("it did not end well");
    }
}

}

int main(int argc, char** argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication app(argc, argv);
    if (app.arguments().contains("-baseline")) return RunBaseline(app.arguments().contains("-menu"));

    QTemporaryDir home;
    qputenv("ONDALIS_HOME", home.path().toUtf8());
    const QString ondalis = app.applicationDirPath() + "/ondalis";
    const QStringList options{"-silence", "-exit"};
    QProcess::execute(ondalis, options); // makes the database
    Execute("With Recursive n(i) As (Select 1 Union All Select i + 1 From n Where i < 100000) "
            "Insert Into Liste_Coureur (Matric, Origine, Nom, Prenom, Club) "
            "Select i, 'ONDALI', 'NOM' || i, 'Prenom', 'Club ' || (i % 900) From n");

    const auto add = [](const char* name, auto... given) {
        benchmark::RegisterBenchmark(name, Start, given...)->Unit(benchmark::kMillisecond)->UseRealTime();
    };
    add("EmptyWindow", app.applicationFilePath(), QStringList{"-baseline"});
    add("WindowWithMenu", app.applicationFilePath(), QStringList{"-baseline", "-menu"});
    add("Ondalis", ondalis, options);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
