#include "Installation.h"
#include "terminal/History.h"
#include "terminal/Options.h"
#include "terminal/PortSettings.h"
#include <sys/fsuid.h>

TEST(PortSettings, AStoredValueOutOfRangeReadsAsItsDefault)
{
    Installation here;
    here.file.Write(
        "Settings", {{"Port", -2}, {"Baud", 0}, {"DataBits", 9}, {"StopBits", 2}, {"Parity", 9}, {"Handshake", 4}});
    here.file.Write("Options", {{"AppendLine", 4}, {"FontType", 3}});
    EXPECT_EQ(LoadPortSettings(here.file), PortSettings{.stopBits = 2});
    EXPECT_EQ(LoadOptions(here.file).fontType, Options::DefaultFont);
}

TEST(PortSettings, AWantedValueOutOfRangeKeepsTheFormerOne)
{
    Installation here;
    PortSettings settings{.port = 3, .dataBits = 7};
    SavePortSettings(settings, here.file, {.port = -1, .baud = 31250, .dataBits = 9, .forwardPort = 4});
    EXPECT_EQ(Contents(here.file.Path()),
        "[Settings]\r\nPort=3\r\nBaud=31250\r\nDataBits=7\r\nStopBits=1\r\nParity=0\r\nHandshake=0\r\nForwardPort=4\r\n"
        "[Options]\r\nLocalEcho=1\r\nAppendLine=2\r\n");
}

TEST(SettingsFile, IsMadeBesideTheProgram)
{
    const QTemporaryDir program, user;
    EXPECT_EQ(FindSettingsFile(program.path(), user.path()), program.filePath("Kestrin.ini"));
    EXPECT_TRUE(QFile::exists(program.filePath("Kestrin.ini")));
}

TEST(SettingsFile, IsCopiedOnceOutOfAReadOnlyFolder)
{
    const int self = setfsuid(65534); // root may write anywhere; for another user this does nothing
    Installation here;
    const auto permissions = QFile::permissions(here.program.path());
    QFile::setPermissions(here.file.Path(), QFile::ReadOwner);
    QFile::setPermissions(here.program.path(), QFile::ReadOwner | QFile::ExeOwner);

    Profile copy(FindSettingsFile(here.program.path(), here.user.path()));
    EXPECT_EQ(copy.Path(), here.user.filePath("Kestrin/Kestrin.ini"));
    EXPECT_EQ(copy.Number("Settings", "Port"), 3);
    EXPECT_TRUE(copy.Write("Settings", {{"Port", 5}}));
    EXPECT_EQ(Profile(FindSettingsFile(here.program.path(), here.user.path())).Number("Settings", "Port"), 5);
    QFile::setPermissions(here.program.path(), permissions);
    setfsuid(self);
}

TEST(History, SearchesStartAtTheSecondNewestLineAndGoRound)
{
    History history;
    EXPECT_FALSE(history.Browse("", History::Older));
    for (const char* line : {"stop", "help", "hello"}) history.Add(line);
    EXPECT_EQ(history.Complete("he"), "help");
    EXPECT_EQ(history.Browse("he", History::Older), "hello");
    EXPECT_EQ(history.Browse("", History::Newer), "stop");
    EXPECT_FALSE(history.Complete("HE"));
    EXPECT_EQ(history.Browse("", History::Older), "hello"); // after a search that found nothing
}

TEST(History, KeepsFiftyLinesEachOnceAndStoresTheOldestFirst)
{
    Installation here;
    History history;
    for (int line = 1; line <= 51; ++line) history.Add(QString::number(line));
    history.Add("2");
    history.Add(" é ");
    history.Save(here.file);
    EXPECT_EQ(here.file.Text("History", "cmd1"), "4");
    EXPECT_EQ(here.file.Text("History", "cmd50"), " é ");
    EXPECT_EQ(here.file.Text("History", "cmd51"), "");

    History next;
    next.Load(here.file);
    EXPECT_EQ(next.Browse("", History::Older), "2");
}
