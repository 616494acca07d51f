#include "exchange/LineReader.h"
#include "core/Text1252.h"
#include "exchange/LineWriter.h"
#include "Notices.h"
#include <QTemporaryDir>

TEST(LineReader, SplitsFields)
{
    LineReader lines;
    lines.SetText("a;b;\n;;\n;\na;;b\nabc");
    for (const QStringList& fields : {QStringList{"a", "b"}, {"", ""}, {""}, {"a", "", "b"}, {"abc"}}) {
        ASSERT_TRUE(lines.ReadRow());
        EXPECT_EQ(lines.Fields(), fields);
    }
}

TEST(LineReader, StopsBeforeTheNextHeader)
{
    LineReader lines;
    lines.SetText("\r\n  # note\r\n [Officiels] \r\n1;a [b];\r\n\r\n#2\r\n3;\r\n[]\r\nx\r\n\r\n");
    ASSERT_TRUE(lines.ReadHeader());
    EXPECT_EQ(lines.Section(), "Officiels");
    EXPECT_EQ(lines.CountLines(), 3);
    EXPECT_TRUE(lines.ReadRow());
    EXPECT_EQ(lines.Line(), "1;a [b];"); // a header begins its line
    EXPECT_TRUE(lines.ReadRow());
    EXPECT_EQ(lines.Line(), "3;");
    EXPECT_EQ(lines.Number(), 7);
    EXPECT_FALSE(lines.ReadRow());
    EXPECT_TRUE(lines.ReadHeader());
    EXPECT_EQ(lines.Section(), "");
    EXPECT_FALSE(lines.AtEnd());
    EXPECT_TRUE(lines.ReadValue());
    EXPECT_TRUE(lines.AtEnd());
    EXPECT_FALSE(lines.ReadHeader());
}

TEST(LineWriter, WritesWhatIsReadBack)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("a.pce");
    LineWriter writer;
    writer.WriteHeader("en-tete");
    writer.WriteValue("#1 Été\r\nfin\n");
    writer.WriteValue();
    writer.WriteRow({"[sql] a;b", "c\nd", ""});
    ASSERT_TRUE(writer.Save(path));

    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    EXPECT_EQ(file.readAll(),
        "[en-tete]\r\nN\xB0"
        "1 \xC9t\xE9<BR>fin\r\n\r\n(sql] a,b;c<BR>d;;\r\n");
    LineReader lines;
    ASSERT_TRUE(file.seek(0));
    lines.SetText(From1252(file.readAll()));
    ASSERT_TRUE(lines.ReadHeader() && lines.ReadValue());
    EXPECT_EQ(lines.Line(), "N°1 Été<BR>fin");
    EXPECT_TRUE(lines.ReadValue() && lines.ReadRow());
    EXPECT_EQ(lines.Fields(), (QStringList{"(sql] a,b", "c<BR>d", ""}));
}
