#include "app/AboutDlg.h"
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
