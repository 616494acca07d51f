#include "app/OrpaApp.h"
#include "core/Profile.h"
#include "data/OpenDatabase.h"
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
    const QString reason = OpenDatabase(driver, profile().Number("BDD", "ENGINE", CSqlDriver::Sqlite), profile());
    if (!reason.isEmpty()) {
        Tell(mainFrame.get(), reason, "ONDALIS", Icon::Error);
        return false;
    }
    base.ReloadCatalogue();
    base.CheckDatabaseVersion([](const QString&) { return false; });
    return true;
}

void COrpaApp::RunCommandLine()
{
    if (commandLine.contains("-exit")) mainFrame->close();
}
