#include "data/documents/IniDocument.h"
#include "data/documents/IniTable.h"
#include "Notices.h"
#include <QFile>
#include <QTemporaryDir>

class IniDocument : public testing::Test {
protected:
    void Write(const QByteArray& bytes) const
    {
        QFile file(path);
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(bytes);
    }
    QByteArray Read() const
    {
        QFile file(path);
        return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    }
    const QTemporaryDir folder;
    const QString path = folder.filePath("Edition.INI");
};

TEST_F(IniDocument, WritesBackWhatItRead)
{
    const QByteArray files[] = {"; comment\n[general]\nTitre = Course\n\nno equals sign\n=odd\n[Logo]\n",
        "[a]\r\nNom=\xC9ric\r\nCols={\r\n;A;B;\r\n\r\n[x]\r\n}\r\nOpen={\r\nk=1\r\n[b]\r\nk=2\r\n",
        "[a]\nNom=Éric\n",
        ""};
    for (const QByteArray& file : files) {
        Write(file);
        EXPECT_TRUE(CIniDocument(path).Save(true));
        EXPECT_EQ(Read(), file);
    }
    Write("Key=before any section\n  [a]  \n");
    CIniDocument(path).Save(true);
    EXPECT_EQ(Read(), "[a]\n");
}

TEST_F(IniDocument, Reads)
{
    Write("[general]\nTitre = Course\nCols={\n;A;B;\n\n}\nTitre=2\nNb= 12 px\nList=a, "
          "b,,\nOpen={\n[Next]\nk=v\n[next]\nk=w");
    const CIniDocument ini(path);
    EXPECT_EQ(ini.GetString(" General", "titre "), " Course");
    EXPECT_EQ(ini.GetString("general", "none", "missing"), "missing");
    EXPECT_EQ(ini.GetString("general", "Cols"), "{\n;A;B;\n\n}");
    EXPECT_EQ(ini.GetInt("general", "NB", 5), 12);
    EXPECT_EQ(ini.GetInt("general", "none", 5), 5);
    EXPECT_EQ(ini.GetSubString("general", "list", ',', true), QStringList({"a", "b", ""}));
    EXPECT_EQ(ini.GetKeys("general"), QStringList({"TITRE", "COLS", "TITRE", "NB", "LIST", "OPEN"}));
    EXPECT_EQ(ini.GetKeyValuePairs("Next"), QStringList("K=w")) << "the last section of a name";
    EXPECT_EQ(ini.GetSections(), QStringList({"GENERAL", "NEXT", "NEXT"}));
    EXPECT_TRUE(ini.HasKey("next", "k"));
    EXPECT_FALSE(ini.HasSection("none"));
}

TEST_F(IniDocument, ChangesOnlyWhatItIsTold)
{
    Write("[general]\ntitre=Course\n; why\nNb=1\n[b]\nk=v\n");
    {
        CIniDocument ini(path);
        EXPECT_TRUE(ini.SetString("general", "Titre", "Slalom"));
        EXPECT_TRUE(ini.SetInt("general", "Page", 7, "%03d"));
        EXPECT_TRUE(ini.SetString(" New ", "a", "1\n[b]\nk=x"));
        EXPECT_TRUE(ini.SetString("new", "b", "2"));
        for (const char* key : {"", "a=b", ";a", "[a"}) EXPECT_FALSE(ini.SetString("general", key, "x")) << key;
        EXPECT_FALSE(ini.SetString("", "a", "x"));
    }
    EXPECT_EQ(Read(), "[general]\nTITRE=Slalom\n; why\nNb=1\nPAGE=007\n[b]\nk=v\n[NEW]\nA=1 [b] k=x\nB=2\n");
}

TEST_F(IniDocument, Deletes)
{
    Write("[general]\ntitre=Course\n; why\nNb=1\n[b]\nk=v\n");
    CIniDocument ini(path);
    EXPECT_TRUE(ini.DeleteKey("general", "titre"));
    EXPECT_TRUE(ini.DeleteKey("general", "none"));
    EXPECT_TRUE(ini.Save());
    EXPECT_EQ(Read(), "[general]\n; why\nNb=1\n[b]\nk=v\n");
    EXPECT_EQ(ini.GetString("general", "titre"), "Course");
    EXPECT_FALSE(ini.Save()) << "nothing changed since";

    EXPECT_TRUE(ini.SetString("general", "titre", "Course"));
    EXPECT_TRUE(ini.Save());
    EXPECT_EQ(Read(), "[general]\nTITRE=Course\n; why\nNb=1\n[b]\nk=v\n") << "the same value brings the key back";

    EXPECT_TRUE(ini.DeleteSection("General"));
    EXPECT_EQ(ini.GetSections(), QStringList("B"));
    EXPECT_TRUE(ini.Save());
    EXPECT_EQ(Read(), "; why\n[b]\nk=v\n");
}

TEST_F(IniDocument, StartsWithoutAFile)
{
    CIniDocument ini;
    EXPECT_FALSE(ini.Open(path));
    EXPECT_TRUE(ini.SetString("a", "b", "Éric"));
    EXPECT_TRUE(ini.Save());
    EXPECT_EQ(Read(), "[A]\nB=\xC9ric\n");
    EXPECT_FALSE(ini.Open(folder.filePath("none/x.INI")));
    EXPECT_FALSE(ini.HasSection("a"));
    EXPECT_FALSE(ini.Save(true));
}

TEST_F(IniDocument, KeepsTablesInValues)
{
    const QString text = "{\na;b;\nc;;\n}";
    const auto table = TextToTable(text, '\n', ';', false);
    EXPECT_EQ(table->RowText(-1, ","), "Col0,Col1");
    EXPECT_EQ(table->RowText(1, ","), "c,");
    EXPECT_EQ(TableToText(*table, '\n', ';'), text);
    table->SetCellString(0, 0, "x;y\nz");
    EXPECT_EQ(TableToText(*table, '\n', ';'), "{\nx y z;b;\nc;;\n}");
    EXPECT_EQ(TextToTable("{\n}", '\n', ';', false)->GetNbColumns(), 0);

    CIniDocument(path).SetString("a", "Cols", text);
    EXPECT_EQ(CIniDocument(path).GetString("a", "cols"), text);
}

TEST_F(IniDocument, LivesInADatabase)
{
    CIniTable ini;
    ini.fileName = path;
    EXPECT_TRUE(ini.driver.Execute("Insert Into Ini (Id, Data, Section) Values (2, 'b=2', 'a'), (1, '[a]', null)"));
    EXPECT_FALSE(ini.Save());
    EXPECT_TRUE(ini.Save(true));
    EXPECT_EQ(Read(), "[a]\nb=2\n");
}
