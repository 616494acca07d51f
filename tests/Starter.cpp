#include "Starter.h"
#include <gtest/gtest.h>
#include <QDir>

#ifdef __SANITIZE_ADDRESS__
// CUPS never frees what it has read of a printer that has a description in the older form, nor an option for its colours.
extern "C" const char* __lsan_default_suppressions() { return "leak:_ppdCacheCreateWithPPD\nleak:cupsAddOption"; }
#endif

QString PicturePath(const QString& name)
{
    const QString folder = qEnvironmentVariable("PICTURES");
    if (folder.isEmpty()) return {};
    QDir().mkpath(folder);
    return QDir(folder).filePath(name);
}

static void OnQtMessage(QtMsgType type, const QMessageLogContext&, const QString& text)
{
    // They do without a screen, and /dev/full is a strange disk.
    if (text.startsWith("This plugin does not support") || text.endsWith("on a sequential device")) return;
    fprintf(stderr, "%s\n", qPrintable(text));
    if (type == QtWarningMsg && testing::UnitTest::GetInstance()->current_test_info())
        ADD_FAILURE() << qPrintable(text);
}

namespace {

class ServerCheck : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo& test) override
    {
        const QByteArray suite = test.test_suite_name();
        if (suite.startsWith("MySql") && !qEnvironmentVariableIsSet("MYSQL_UNIX_PORT"))
            GTEST_SKIP() << "Its server is started by ./test " << suite.constData();
    }
};

}

void WatchTests()
{
    qInstallMessageHandler(OnQtMessage);
    testing::UnitTest::GetInstance()->listeners().Append(new ServerCheck); // and owned by it
}
