#pragma once
#include "app/MainFrame.h"
#include "core/Text.h"
#include "editions/config/SQLiteProgram.h"
#include <QTranslator>

/// The program: its database and its main window, started and ended in their order.
///
///     QApplication qt(argc, argv);
///     COrpaApp app(qt.arguments().mid(1));
///     return app.Run();
class COrpaApp {
public:
    explicit COrpaApp(const QStringList& arguments);
    ~COrpaApp();
    int Run(); // the exit status: 0 unless the program could not start or an option of the command line failed

private:
    bool InitInstance(); // false: the user was told why the program cannot start, or does not want a second copy
    void TalkToUser();
    QWidget* NoticeOwner() const;
    bool IsWanted();
    void CheckSystem();
    bool ConnectDatabase();

    const QList<CommandOption> options;
    const bool isSilent;    // nobody may be there to answer: texts go to the standard error until the options have run
    bool hasFailed = false; // one of them
    QFile runningCopies;    // locked as long as the program runs
    QTranslator translator;
    QPointer<QWidget> atWork; // the main window or a preview, whichever had the keyboard last
    QObject keyboard;         // follows it
    CSQLiteEdition editionProgram;
    CSqlDriver driver; // what follows stands on it
    CBase base{driver};
    std::unique_ptr<CMainFrame> mainFrame;
};
