#include "pagelib/devices/Application.h"
#include <clocale>
#include <mutex>
#include <QApplication>
#include <QLibraryInfo>
#include <QThread>
#include <QTranslator>

namespace tyx {

namespace {

bool lacksDisplay = false;

/// Qt ends the program when it cannot open a platform: one that needs no display is always the last choice.
QByteArray Platforms()
{
    if (!qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM")) return qgetenv("QT_QPA_PLATFORM") + ";offscreen";
    if (!qEnvironmentVariableIsEmpty("DISPLAY")) return "xcb;offscreen";
    if (!qEnvironmentVariableIsEmpty("WAYLAND_DISPLAY")) return "wayland;offscreen";
    return "offscreen";
}

void MakeApplication()
{
    static QByteArray name = "tyx", option = "-platform", platforms = Platforms();
    static char* arguments[] = {name.data(), option.data(), platforms.data(), nullptr};
    static int count = 3;

    const std::string hostLocale = std::setlocale(LC_ALL, nullptr);
    // A host need not hear what Qt thinks of the environment.
    const QtMessageHandler ofHost = qInstallMessageHandler([](QtMsgType, const QMessageLogContext&, const QString&) {});
    // Never destroyed: when the process ends, Qt's own objects may be gone before ours.
    static auto* const application = new QApplication(count, arguments);
    qInstallMessageHandler(ofHost);
    std::setlocale(LC_ALL, hostLocale.c_str());
    lacksDisplay = QApplication::platformName() == "offscreen" && !qgetenv("QT_QPA_PLATFORM").startsWith("offscreen");

    auto* ofQtDialogs = new QTranslator(application);
    if (ofQtDialogs->load(QLocale(), "qtbase", "_", QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
        QApplication::installTranslator(ofQtDialogs);
}

}

bool EnsureApplication()
{
    static std::mutex mutex;
    const std::lock_guard lock(mutex);
    if (!QCoreApplication::instance()) MakeApplication();
    return qobject_cast<QGuiApplication*>(QCoreApplication::instance());
}

bool CanShowWindows()
{
    if (!EnsureApplication() || lacksDisplay) return false;
    const auto* application = qobject_cast<QApplication*>(QCoreApplication::instance());
    return application && application->thread() == QThread::currentThread();
}

}
