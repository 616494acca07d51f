#include "app/OrpaApp.h"
#include "app/CommandLine.h"
#include "app/SplashWnd.h"
#include "core/Folders.h"
#include "core/Profile.h"
#include "data/OpenDatabase.h"
#include "exchange/PceFile.h"
#include "report/output/Cups.h"
#include "ui/FontText.h"
#include "ui/GridCtrlMessage.h"
#include "ui/Later.h"
#include "ui/Maximise.h"
#include "ui/Pictures.h"
#include "ui/Window.h"
#include <QPrinterInfo>
#include <sys/file.h>

COrpaApp::COrpaApp(const QStringList& arguments)
    : options(ParseCommandLine(arguments)), isSilent(IsSilent(options)), runningCopies(HomeFolder() + "ondalis.lock")
{
    theSqlDriver = &driver;
    theBase = &base;
    QApplication::setWindowIcon(Picture("ondalis"));
    if (!isSilent) TalkToUser();
    if (translator.load("qtbase_fr", QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
        QCoreApplication::installTranslator(&translator); // for the buttons and dialogs of Qt
}

COrpaApp::~COrpaApp()
{
    SetNotifier({});
    SetProgressOpener({});
    theBase = nullptr;
    theSqlDriver = nullptr;
}

static QWidget* RootOf(QWidget* window)
{
    while (window->parentWidget()) window = window->parentWidget()->window();
    return window;
}

// A preview belongs to no other window: a notice over the main one would cover it, and leave it covered.
QWidget* COrpaApp::NoticeOwner() const
{
    QWidget* dialog = QApplication::activeModalWidget();
    if (atWork && atWork->isVisible() && !(dialog && RootOf(dialog) == atWork)) return atWork;
    return dialog ? dialog : mainFrame.get();
}

void COrpaApp::TalkToUser()
{
    const auto followKeyboard = [this] { // a dialog that has just closed leaves no window active
        if (QWidget* active = QApplication::activeWindow()) atWork = RootOf(active);
    };
    followKeyboard();
    QObject::connect(qApp, &QGuiApplication::focusWindowChanged, &keyboard, followKeyboard);
    SetNotifier([this](const auto&... notice) {
        const QPointer active = QApplication::activeWindow();
        Tell(NoticeOwner(), notice...);
        if (active) active->activateWindow(); // else the next key, meant for a modeless window, goes to the main one
    });
    SetProgressOpener([this](const QString& title) {
        QWidget* dialog = QApplication::activeModalWidget();
        return std::make_unique<CGridCtrlMessage>(dialog ? dialog : mainFrame.get(), title);
    });
}

// ---- Start

int COrpaApp::Run() { return InitInstance() && QApplication::exec() == 0 && !hasFailed ? 0 : 1; }

bool COrpaApp::InitInstance()
{
    QDir().mkpath(HomeFolder());
    if (!IsWanted()) return false;
    if (!QFile::exists(profile().Path())) profile().Write("BDD", {{"ENGINE", int(CSqlDriver::Sqlite)}});

    mainFrame = std::make_unique<CMainFrame>(base);
    ShowMaximised(*mainFrame);
    if (!isSilent) CSplashWnd::Open(*mainFrame);
    if (const QFileInfo settings(profile().Path()); settings.exists() && !settings.isReadable()) // of another user
        Notify("Vos réglages ne peuvent pas être lus : ceux d'origine les remplacent.\n" + profile().Path(),
            "Attention",
            Icon::Warning);
    if (!ConnectDatabase()) return false;
    mainFrame->StartServer();
    mainFrame->OpenHome();
    Later(mainFrame.get(), [this] {
        hasFailed = !RunCommandLine(options, *mainFrame);
        Later(mainFrame.get(), [this] { // unless "-exit" has closed the window
            if (mainFrame->isVisible()) CheckSystem();
            if (isSilent) TalkToUser();
        });
    });
    return true;
}

// Each copy of the program holds a share of the lock; who can get the whole of it is alone.
bool COrpaApp::IsWanted()
{
    if (!runningCopies.open(QFile::ReadWrite)) return true;
    const bool isAlone = flock(runningCopies.handle(), LOCK_EX | LOCK_NB) == 0;
    flock(runningCopies.handle(), LOCK_SH);
    return isAlone || isSilent || Ask(nullptr, "Le programme est déjà lancé ! , Voulez-vous lancer une autre session?");
}

void COrpaApp::CheckSystem()
{
    if (!IsFontInstalled("Arial Narrow"))
        Notify("La Fonte 'Arial Narrow' n'est pas installée, ce qui risque de rendre les éditions non conformes !\n"
               "Veuillez installer cette fonte sur votre système ...");
    if (PrintServerAnswers() && QPrinterInfo::defaultPrinterName().isEmpty())
        mainFrame->ShowHint("Vous n'avez pas d'imprimante définie.");
}

bool COrpaApp::ConnectDatabase()
{
    QString engine = profile().Text("BDD", "ENGINE", "1");
    if (engine == "?" && !isSilent) // for this run only
        engine = Ask(mainFrame.get(), "Oui = SQLite, Non = MySQL ?", "Sélection Base de Données") ? "1" : "2";
    const QString reason = OpenDatabase(driver, engine.toInt(), profile());
    if (!reason.isEmpty()) {
        Notify(reason, "Erreur", Icon::Error);
        return false;
    }
    base.ReloadCatalogue();
    base.CheckDatabaseVersion([this](const QString& path) { return CPceFile(base).Import(path, true); });
    return true;
}
