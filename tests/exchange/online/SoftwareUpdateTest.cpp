#include "exchange/online/SoftwareUpdate.h"
#include "exchange/online/Unpack.h"
#include "Notices.h"
#include "Tree.h"

// "a/ b=bytes program*=bytes"
static QList<ZipEntry> Entries(const QString& tree)
{
    QList<ZipEntry> entries;
    for (const QString& item : tree.split(' ', Qt::SkipEmptyParts))
        entries.push_back(
            {item.section('=', 0, 0).remove('*'), item.section('=', 1).toUtf8(), item.contains('*') ? 0755u : 0});
    return entries;
}

TEST(Unpack, WritesNothingWhenANameLeavesTheFolder)
{
    const QTemporaryDir outer;
    for (const QString& name : QStringList{
             "../b.txt", "..\\b.txt", "c/../../b.txt", "..", "../", outer.filePath("b"), "\\b.txt", "C:\\b.txt", ""}) {
        EXPECT_FALSE(Unpack({{"a.txt", "a"}, {name, "b"}}, outer.filePath("inner"))) << qPrintable(name);
        EXPECT_EQ(Tree(outer.path()), "");
    }
    EXPECT_EQ(Unpack(Entries("./ a\\b=1 ..c=2 d/"), outer.path()), QStringList({"./", "a/b", "..c", "d/"}));
    EXPECT_EQ(Tree(outer.path()), "..c=2 a/ a/b=1 d/");
}

TEST(Unpack, KeepsProgramsExecutableAndMakesNoLink)
{
    const QTemporaryDir source, target;
    const QString script = "cd $0; printf 1 > plain; printf 2 > run; chmod 4755 run; ln -s /etc link; zip -qy a.zip *";
    ASSERT_EQ(QProcess::execute("sh", {"-c", script, source.path()}), 0);
    EXPECT_TRUE(Unpack(ReadZip(source.filePath("a.zip")).value(), target.path()));
    EXPECT_EQ(Tree(target.path()), "link=/etc plain=1 run*=2");
}

TEST(SoftwareUpdate, ComparesVersionsByteByByte)
{
    for (const char* newer : {"11.zl", "11.zk1", "9", "11.é"}) EXPECT_TRUE(IsNewerVersion(newer, "11.zk")) << newer;
    for (const char* other : {"11.zk", "11.z", "100", "11.ZZ", ""})
        EXPECT_FALSE(IsNewerVersion(other, "11.zk")) << other;
}

TEST(SoftwareUpdate, AppliesAllOrNothing)
{
    const struct {
        const char *before, *update, *after = nullptr; // without an after it fails
    } cases[] = {{"a=old", "a=new d/ e/f/g=new", "a=new d/ e/ e/f/ e/f/g=new"},
        {"p*=old p.BAK=older", "p=new", "p*=new p.BAK*=old"},
        {"p=old", "p*=new q*=new", "p*=new p.BAK=old q*=new"},
        {"a.Dll=old b.exe=old c.so=old",
            "a.Dll=new b.exe=new c.so=new",
            "a.Dll.BAK=old a.Dll=new b.exe.BAK=old b.exe=new c.so.BAK=old c.so=new"},
        {"E.INI=mine F.INI=same S.lua=mine",
            "E.INI=new F.INI=same S.lua=new",
            "E.INI.BAK=mine E.INI=new F.INI=same S.lua.BAK=mine S.lua=new"},
        {"a.ini=old", "a.ini__ONLY_IF_NOT_EXIST__=new b.ini__ONLY_IF_NOT_EXIST__=new", "a.ini=old b.ini=new"},
        {"", "AUTOUPDATE.DLL=x autoUpdate.so=x a__ONLY_IF_NOT_EXIST__b=1", "a__ONLY_IF_NOT_EXIST__b=1"},
        {"a=old d=file p*=old p.BAK=older", "p=new a=new a=again n/m=new d/"},
        {"a=old d=file", "a=new d/e=new"},
        {"a=old d/ d/mine=1", "a=new d=file"}};
    for (const auto& [before, update, after] : cases)
        for (const QString& disk : {QDir::tempPath(), QString("/dev/shm")}) { // the home folder may be on another
            const QTemporaryDir program, unpacked(disk + "/update");
            Unpack(Entries(before), program.path());
            const QStringList names = Unpack(Entries(update), unpacked.path()).value();
            EXPECT_EQ(ApplyUpdate(unpacked.path() + '/', names, program.path() + '/'), after != nullptr) << update;
            EXPECT_EQ(Tree(program.path()), after ? after : before);
        }
}
