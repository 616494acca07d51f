#pragma once
#include "app/MainFrame.h"
#include "core/Text.h"
#include <QTranslator>

/// The program: its database and its main window, started and ended in their order.
///
///     QApplication qt(argc, argv);
///     COrpaApp app(qt.arguments().mid(1));
///     return app.InitInstance() ? qt.exec() : 1;
class COrpaApp {
public:
    explicit COrpaApp(const QStringList& arguments);
    ~COrpaApp();
    bool InitInstance(); // false: the user was told why the program cannot start, or does not want a second copy
    void RunCommandLine();

private:
    bool IsWanted();
    void CheckSystem();
    bool ConnectDatabase();
    void TalkToUser();

    const QList<CommandOption> options;
    const bool isSilent;    // nobody may be there to answer
    bool isStarting = true; // until the command line has run
    QFile runningCopies;    // locked as long as the program runs
    QTranslator translator;
    CSqlDriver driver; // what follows stands on it
    CBase base{driver};
    std::unique_ptr<CMainFrame> mainFrame;
};
