#pragma once
#include "app/MainFrame.h"

/// The program: its database and its main window, started and ended in their order.
///
///     QApplication qt(argc, argv);
///     COrpaApp app(qt.arguments().mid(1).join(' '));
///     return app.InitInstance() ? qt.exec() : 1;
class COrpaApp {
public:
    explicit COrpaApp(const QString& commandLine);
    ~COrpaApp();
    bool InitInstance(); // false: the user was told why the program cannot start
    void RunCommandLine();

private:
    bool ConnectDatabase();
    const QString commandLine;
    CSqlDriver driver; // what follows stands on it
    CBase base{driver};
    std::unique_ptr<CMainFrame> mainFrame;
};
