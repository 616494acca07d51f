#include "core/Folders.h"
#include "Notices.h"
#include <QDir>
#include <QTemporaryDir>

namespace {

void Write(const QString& path, const QByteArray& text)
{
    QDir().mkpath(QFileInfo(path).path());
    QFile file(path);
    EXPECT_TRUE(file.open(QFile::WriteOnly) && file.write(text) == text.size());
}

}

TEST(Folders, ListFilesInAnyLetterCase)
{
    QTemporaryDir home;
    qputenv("ONDALIS_HOME", home.path().toUtf8());
    Write(home.filePath("essais/b.lua"), "");
    Write(home.filePath("essais/A.LUA"), "");
    Write(home.filePath("essais/c.txt"), "");
    EXPECT_EQ(
        ListFiles(".\\Essais\\*.lua"), QStringList({home.filePath("essais/A.LUA"), home.filePath("essais/b.lua")}));
    EXPECT_EQ(ListFiles("None/*.lua"), QStringList());
    EXPECT_EQ(ListFiles("*.lua"), QStringList());
    qunsetenv("ONDALIS_HOME");
}

TEST(Folders, OfTheUsersReports)
{
    for (const QString folder : {"Edition/Perso/", "EDITION/perso/"}) {
        QTemporaryDir home;
        qputenv("ONDALIS_HOME", home.path().toUtf8());
        if (folder.startsWith("EDITION")) Write(home.filePath(folder + "Edition1.txt"), "");
        EXPECT_EQ(GetUserReportFolder(), home.filePath(folder));
        EXPECT_TRUE(QFile::exists(home.filePath(folder)));
    }
    qunsetenv("ONDALIS_HOME");
}

TEST(Folders, AreDeletedWithoutWhatTheyLinkTo)
{
    QTemporaryDir folder;
    const QString kept = folder.filePath("kept/a.txt"), gone = folder.filePath("gone");
    Write(kept, "");
    Write(gone + "/deep/b.txt", "");
    QFile::link(folder.filePath("kept"), gone + "/link");
    QFile::link(folder.filePath("kept"), folder.filePath("link"));
    EXPECT_TRUE(DeleteFolderTree(gone));
    EXPECT_TRUE(DeleteFolderTree(folder.filePath("link")));
    EXPECT_FALSE(QFile::exists(gone));
    EXPECT_TRUE(QFile::exists(kept));
}

TEST(Folders, ScriptsNameThemselves)
{
    QTemporaryDir folder;
    Write(folder.filePath("a.lua"), "local x = 1 -- no\r\n  -- Liste de d\xe9part \r\n-- more");
    EXPECT_EQ(ReadCommentFromFile(folder.filePath("a.lua")), "Liste de départ");
    EXPECT_EQ(ReadCommentFromFile(folder.filePath("none.lua")), "");
}
