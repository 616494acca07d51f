#include "app/AboutDlg.h"
#include "core/Folders.h"
#include "core/Profile.h"
#include "Fixture.h"
#include "ui/Openers.h"
#include "User.h"

TEST(About, NamesVersionsAndDrivers)
{
    Database database;
    profile().Write("PC", {{"SITE", "https://example.org"}});
    openers.timingDrivers = [] { return QStringList("Chrono/a.so [A1] Version 3.02"); };
    CAboutDlg dialog(database.base, nullptr);
    openers.timingDrivers = [] { return QStringList(); };
    ExpectTidy(dialog);
    QString shown;
    for (const auto* label : dialog.findChildren<QLabel*>()) shown += label->text() + '\n';
    EXPECT_TRUE(shown.contains("ONDALIS Version 11.zk\nBase Version 24\nSQLite 3")) << qPrintable(shown);
    EXPECT_TRUE(shown.contains("https://example.org\n")) << qPrintable(shown);
    EXPECT_TRUE(shown.contains("sans garantie")) << qPrintable(shown);
    EXPECT_EQ(dialog.findChild<QListWidget*>()->item(0)->text(), "Chrono/a.so [A1] Version 3.02");
}

TEST(About, PlaysAllFramesOfItsAnimationButTheLast)
{
    const QTemporaryDir home;
    qputenv("ONDALIS_HOME", home.path().toUtf8());
    const QScopeGuard leave([] { qunsetenv("ONDALIS_HOME"); });
    const auto write = [](const QString& name, const QString& frames) {
        return QProcess::execute("convert", QStringList(frames.split(' ') << "GIF:" + HomeFolder() + name)) == 0;
    };
    ASSERT_TRUE(write("ondalis.dat", "xc:white") && write("tarvik.dat", "-size 90x70 xc:red xc:lime xc:blue"));
    Database database;
    CAboutDlg dialog(database.base, nullptr);
    dialog.show();
    QStringList shown;
    for (const auto* label : dialog.findChildren<QLabel*>()) {
        if (label->pixmap().size() != QSize(1, 1)) continue;
        EXPECT_TRUE(label->rect().contains(QRect(0, 0, 90, 70)));
        auto* timer = dialog.findChild<QTimer*>({}, Qt::FindDirectChildrenOnly);
        for (int tick = 0; tick < 5; ++tick) {
            shown << label->pixmap().toImage().pixelColor(0, 0).name();
            QTimerEvent event(timer->timerId());
            QCoreApplication::sendEvent(timer, &event);
        }
    }
    EXPECT_EQ(shown.join(' '), "#ffffff #ff0000 #00ff00 #ff0000 #00ff00");
}
