#include "terminal/LogText.h"
#include "core/Folders.h"
#include "terminal/LogFormatter.h"
#include <QProcess>

TEST(LogFormatter, GivesTheSameTextWhereverTheStreamIsCut)
{
    const std::pair<QByteArray, QString> cases[] = {
        {"A\r\nB", "A\nB"},
        {"A\rB\nC", "A\nB\nC"},
        {"\r\r\n\n\r", "\n\n\n"}, // the last waits
        {QByteArray("\a\0\t\x1b\x7f", 5), "[07][00]\t[1B]\x7f"},
        {"\xC3\xA9\x80", "Ã©€"},
        {"\xC3\xA9", "Ã©"},
    };
    for (const auto& [bytes, text] : cases)
        for (qsizetype cut = 0; cut <= bytes.size(); ++cut) {
            LogFormatter formatter;
            const QString first = formatter.Format(bytes.left(cut));
            EXPECT_EQ((first + formatter.Format(bytes.mid(cut))).toStdString(), text.toStdString()) << cut;
        }
}

TEST(LogText, IsSavedAsWindows1252)
{
    EXPECT_EQ(ToTextFile({{"é\n", LogRun::Sent}, {"€", LogRun::Received}}), "\xE9\r\n\x80");
    EXPECT_EQ(EnsureExtension("/a.b/log", ".txt"), "/a.b/log.txt");
    EXPECT_EQ(EnsureExtension("/a/log.csv", ".txt"), "/a/log.csv");
    EXPECT_EQ(EnsureExtension("/a/log 27.12", ".txt"), "/a/log 27.12.txt");
}

TEST(LogText, AnotherProgramReadsWordsAndColoursOfItsRtf)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("log.rtf");
    SaveFile(path, ToRtfFile({{"1 {a}\\b\n", LogRun::Received}, {"été", LogRun::Sent}}, "DejaVu Sans", 10));
    QProcess unrtf;
    unrtf.start("unrtf", {"--html", path});
    ASSERT_TRUE(unrtf.waitForFinished());
    const QByteArray html = unrtf.readAll();
    EXPECT_TRUE(html.contains("color=\"#008000\">1 {a}\\b<br>")) << html.data();
    EXPECT_TRUE(html.contains("color=\"#0000ff\">&eacute;t&eacute;")) << html.data();
}

TEST(LogText, IsSearchedByWordAndCase)
{
    const QString log = "finished Finish finish";
    EXPECT_EQ((Search{"FINISH"}.FindIn(log, 0)), 0);
    EXPECT_EQ((Search{"FINISH", true}.FindIn(log, 0)), 9);
    EXPECT_EQ((Search{"finish", true, true}.FindIn(log, 0)), 16);
    EXPECT_EQ((Search{"finish"}.FindIn(log, 17)), -1);
}
