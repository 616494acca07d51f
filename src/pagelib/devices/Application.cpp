#include "pagelib/devices/Application.h"
#include <clocale>
#include <mutex>
#include <QApplication>

namespace tyx {

namespace {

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
    // Never destroyed: when the process ends, Qt's own objects may be gone before ours.
    [[maybe_unused]] static auto* const application = new QApplication(count, arguments);
    std::setlocale(LC_ALL, hostLocale.c_str());
}

}

bool EnsureApplication()
{
    static std::mutex mutex;
    const std::lock_guard lock(mutex);
    if (!QCoreApplication::instance()) MakeApplication();
    return qobject_cast<QGuiApplication*>(QCoreApplication::instance());
}

}
