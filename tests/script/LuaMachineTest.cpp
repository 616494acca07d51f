#include "script/Scripts.h"

using namespace std::chrono_literals;
using LuaMachine = Scripts;

TEST_F(LuaMachine, NamesTheFileAndTheLineOfAnError)
{
    Write("Script/Outils.lua", "\nfunction Fails() return nil + 1 end");
    const std::pair<const char*, const char*> cases[] = {
        {"\n\nx = = 1", "Essai.lua, ligne 3 :\nunexpected symbol near '='"},
        {"\n\n\n\n\n\nini.GetKeys('a', 'b')",
            "Essai.lua, ligne 7 :\nGetKeys, argument 1 : il faut un fichier INI ouvert, et non un texte"},
        {"\nerror({})", "Essai.lua, ligne 2 :\nerreur sans message"},
        {"\nerror('seul', 0)", "Essai.lua, ligne 2 :\nseul"},
        {"require 'outils'\n\nFails()",
            "Outils.lua, ligne 2 :\nattempt to perform arithmetic on a nil value\nappelé par Essai.lua, ligne 3"},
        {"dofile 'rien.lua'", "Essai.lua, ligne 1 :\nle fichier rien.lua est introuvable ou illisible"},
        {"\033Lua", "Essai.lua :\nle fichier"},
    };
    for (const auto& [text, message] : cases) {
        EXPECT_FALSE(Run(text)) << text;
        const QString shown = Told();
        EXPECT_TRUE(shown.startsWith(QString("Erreur dans ") + message) && !shown.contains("---")) << qPrintable(shown);
    }
}

TEST_F(LuaMachine, StopsWhatNeverEndsAndGoesOn)
{
    CLuaVirtualMachine::timeLimit = 30ms;
    for (const char* text : {"while true do end",
             "while true do pcall(function() while true do end end) end",
             "local function Spin() while true do end end while true do xpcall(Spin, Spin) end",
             "while true do coroutine.resume(coroutine.create(function() while true do end end)) end",
             "local function Again() return Again() end Again()",
             "pcall(function() while true do end end)"}) {
        EXPECT_FALSE(Run(text)) << text;
        EXPECT_EQ(
            Told(), "Erreur dans Essai.lua, ligne 1 :\nle script a été arrêté : il tournait depuis plus de 0.03 s")
            << text;
    }
    CLuaVirtualMachine::timeLimit = 100s;
    const std::pair<const char*, const char*> cases[] = {
        {"local function Deep() return 1 + Deep() end Deep()", "stack overflow"},
        {"local text = 'x'\nwhile true do text = text .. text end", "ligne 2 :\nle script demande plus de 256 Mo"},
        {"os.exit()", "os.exit est interdit"},
        {"os.setlocale('fr_FR')", "os.setlocale est interdit"},
        {"debug.sethook()", "debug.sethook est interdit"},
        {"debug.debug()", "debug.debug est interdit"},
        {"getmetatable(newproxy(true)).__gc = print", "newproxy(true) est interdit"},
        {"return io.input() == io.stdin, io.read()", "false|nil"},
    };
    for (const auto& [text, message] : cases) {
        const QString answer = Answer(text);
        EXPECT_TRUE(answer.contains(message)) << qPrintable(answer);
    }
    EXPECT_EQ(Answer("return #string.rep('x', 3e7), os.time() > 0"), "30000000|true");
}

TEST_F(LuaMachine, DoesNotCountTheTimeOfADialog)
{
    CLuaVirtualMachine::timeLimit = 3s;
    engine.script.Set({"Wait", [](CLuaEngine& running) {
                           const auto pause = running.PauseForDialog();
                           QThread::msleep(3100);
                       }});
    EXPECT_EQ(Answer("report.Wait() for i = 1, 1000 do end return 1"), "1");
}

TEST_F(LuaMachine, ReadsBothEncodingsAndLooksBesideTheScript)
{
    Write("Script/Ancien.LUA", "return '\xC9t\xE9 \x80'");
    Write("Script/REQUIRE_Neuf.lua", "\xEF\xBB\xBFreturn 'Été €'");
    EXPECT_EQ(Answer("return dofile 'ancien.lua', dofile 'Ancien.lua' == require 'REQUIRE_Neuf'"), "Été €|true");
}

TEST_F(LuaMachine, TurnsAnExceptionIntoAnErrorAndRunsDestructors)
{
    const auto held = std::make_shared<int>();
    engine.script.Set({"Throws", [&held] { return std::vector{held}.at(1) != nullptr; }});
    EXPECT_EQ(Answer("return (pcall(report.Throws))"), "false");
    EXPECT_EQ(held.use_count(), 1);
}

TEST_F(LuaMachine, FindsOnlyLivingObjectsOfTheRightKind)
{
    auto& preview = OpenPreview<CReportPreviewDialog>("Essai");
    engine.script.Set("preview", engine.Adopt(preview));
    engine.script.Set({"Title", [](CReportPreviewDialog& shown) { return shown.windowTitle(); }});
    EXPECT_EQ(Answer("return report.Title(report.preview)"), "Essai");
    preview.CloseUnasked();
    engine.Adopt(OpenPreview<CReportPreviewDialog>("Autre"));
    for (const QString given : {"report.preview", "{}", "newproxy()", "ini.Open('a')", "globalindex_vm", ""})
        EXPECT_TRUE(Answer("report.Title(" + given + ")").contains("il faut un aperçu ouvert")) << qPrintable(given);
}
