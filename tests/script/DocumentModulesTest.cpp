#include "data/documents/IniDocument.h"
#include "script/Scripts.h"

using ScriptDocuments = Scripts;

TEST_F(ScriptDocuments, ReadAShippedIniFileAndSaveItAtHome)
{
    const QString shipped = FindFile("EDITION_CHA-CMB.INI");
    EXPECT_EQ(Answer(R"(local file, exists = ini.Open "edition_cha-cmb.ini"
        ini.SetString(file, "Club", "Nom", "Été;b")
        return exists, ini.GetSubString(file, "EDITION", "Section1", "|")[2], ini.GetInt(file, "A", "B", 7), ini.Save(file))"),
        "true|Participants|7|true");
    EXPECT_EQ(CIniDocument(home.filePath("EDITION_CHA-CMB.INI")).GetString("Club", "Nom"), "Été;b");
    EXPECT_FALSE(CIniDocument(shipped).HasSection("Club"));
    EXPECT_EQ(Answer("return select(2, ini.Open 'rien.ini')"), "false");
}

TEST_F(ScriptDocuments, BuildSaveAndReadXml)
{
    EXPECT_EQ(Answer(R"(local tree, race = xml.Load(), xml.NewElement(nil, '<course manche="1">')
        local boat = xml.NewElement(race, "bateau")
        xml.AddVariable(boat, "club", "Eau & <Été>") xml.AddContent(boat, "a < b")
        xml.SetRootElement(tree, race)
        assert(xml.Save(tree, "course.xml"))
        local again, isWhole = xml.LoadFile "course.xml"
        local root = xml.GetRootElement(again)
        boat = xml.GetChildren(root)[1]
        return isWhole, xml.GetVariables(root).manche, xml.GetVariables(boat).club, xml.GetContents(boat)[1],
            xml.GetParent(boat) == root, xml.LoadFile "rien.xml")"),
        "true|1|Eau & <Été>|a < b|true|nil|false");
}

TEST_F(ScriptDocuments, KeepXmlElementsInOneTree)
{
    const QString tree = "local tree = xml.Load '<a><b><c/></b></a>' local a = xml.GetRootElement(tree) "
                         "local c = xml.GetChildren(xml.GetChildren(a)[1])[1] ";
    const std::pair<const char*, const char*> cases[] = {
        {"xml.RemoveChildren(a) xml.GetName(c)", "qui existe encore"},
        {"xml.Close(tree) xml.GetName(c)", "qui existe encore"},
        {"xml.SetRootElement(tree, xml.NewElement(nil, 'd')) xml.GetName(c)", "qui existe encore"},
        {"xml.SetRootElement(tree, c)", "déjà sa place"},
        {"xml.AddChild(a, c)", "déjà sa place"},
        {"local top = xml.NewElement(nil, 'd') xml.AddChild(xml.NewElement(top, 'e'), top)", "l'un dans l'autre"},
        {"while true do c = xml.NewElement(c, 'd') end", "l'un dans l'autre"},
    };
    for (const auto& [text, message] : cases) EXPECT_TRUE(Answer(tree + text).contains(message)) << text;
}

TEST_F(ScriptDocuments, AProgressLogEndsWithItsCallAndGivesItsOwnerBack)
{
    QWidget owner;
    CLuaEngine own(&owner, "report", &database.base);
    own.script.Set({"IsOwnerEnabled", [&owner] { return owner.isEnabled(); }});
    EXPECT_FALSE(own.script.RunFile(Write("a.lua", R"(local log = msg.Open "Calcul"
        msg.AddLine(log, "Lecture") msg.SetLastLine(log, msg.GetLastLine(log) .. " 2") msg.AddLineError(log, "Raté")
        error(tostring(report.IsOwnerEnabled())))")));
    EXPECT_TRUE(Told().endsWith("false"));
    EXPECT_EQ(Journal(), QStringList({"Lecture 2", "Raté"}));
    Press(*owner.findChild<QDialog*>(), "Fermer Esc");
    EXPECT_TRUE(owner.isEnabled());
}
