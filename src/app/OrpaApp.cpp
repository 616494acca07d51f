#include "app/OrpaApp.h"
#include "core/Folders.h"
#include "core/Profile.h"
#include "data/SqlSqlite.h"
#include "ui/Window.h"

COrpaApp::COrpaApp(const QString& commandLine) : commandLine(commandLine) { theSqlDriver = &driver; }

COrpaApp::~COrpaApp() { theSqlDriver = nullptr; }

bool COrpaApp::InitInstance()
{
    mainFrame = std::make_unique<CMainFrame>(base);
    mainFrame->showMaximized();
    if (!ConnectDatabase()) return false;
    mainFrame->OpenHome();
    if (!commandLine.isEmpty())
        QMetaObject::invokeMethod(
            mainFrame.get(), [this] { RunCommandLine(); }, Qt::QueuedConnection);
    return true;
}

bool COrpaApp::ConnectDatabase()
{
    QString path = profile().Text("SQLITE", "BDD");
    if (path.isEmpty()) path = HomeFolder() + "Database/ondalis.db3";
    const bool isNew = !QFile::exists(path);
    QDir().mkpath(QFileInfo(path).path());

    auto sqlite = std::make_unique<CSqlSqlite>();
    QFile schema(ProgramFolder() + "schema.sql");
    if (!sqlite->Open(path) || (isNew && !(schema.open(QFile::ReadOnly) &&
                                             sqlite->Execute("Begin;" + QString(schema.readAll()) + "Commit;")))) {
        Tell(mainFrame.get(), "Connexion à la Base " + path + " Impossible ! ", "ONDALIS", Icon::Error);
        return false;
    }
    driver.SetEngine(std::move(sqlite), CSqlDriver::Sqlite);
    driver.GetEngine().LoadCatalogue(base);
    return true;
}

void COrpaApp::RunCommandLine()
{
    if (commandLine.contains("-exit")) mainFrame->close();
}
