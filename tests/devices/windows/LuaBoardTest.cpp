#include "devices/windows/scripts/LuaBoard.h"
#include "devices/board/BoardRace.h"
#include "devices/Station.h"
#include "devices/windows/OpenBoards.h"
#include "script/Reference.h"
#include "script/Scripts.h"

namespace {

struct ScriptedBoards : Scripts {
    // What a script notes is found among the calls of the trial driver.
    void Open(const QStringList& scripts)
    {
        for (int number = 1; const QString& text : scripts) {
            const QString name = QString("Script%1.LUA").arg(number);
            WriteBoardFile(name,
                "bdi.Attach(9, 'reseau.dll', 'IP:TCP:h:1') "
                "function note(...) bdi.SpecialCommands(9, '<' .. table.concat({...}, ' ') .. '>') end\n" +
                    text);
            profile().Write(BoardSettings(number++).section, {{"Ini", name}});
        }
        boards = OpenBoards(nullptr, race);
    }
    void List() { boards->OnList(nullptr, nullptr, race.GetBase().GetTable("ChronoOrder"), &race.results); }

    static void Settle()
    {
        for (int turn = 0; turn < 30; ++turn) QCoreApplication::processEvents();
    }
    static QString Noted()
    {
        Settle();
        QStringList notes;
        for (const auto& note : QRegularExpression("<(.*?)>").globalMatch(TrialBoard::Calls()))
            notes << note.captured(1);
        return notes.join(", ");
    }
    static QString Errors() { return Journal().join('\n'); }

    const Station station;
    const TrialBoard trial;
    BoardRace race;
    std::unique_ptr<Boards> boards;
};

}

TEST_F(ScriptedBoards, HearEveryEventAndReadTheTablesAndTheirOwnSettings)
{
    profile().Write("TABLEAU2", {{"vitesse", 4800}, {"Titre", "Finale"}});
    profile().Write("Tableau3", {{"Ini", "Standard.ini"}});
    Open({"",
        R"(for _, event in ipairs{"OnPause", "OnRace", "OnInter1", "OnInter2", "OnFinish", "OnPenalty"} do
               Board[event] = function(...) note(event, ...) end
           end
           function Board.Open() note(Board.settings.Vitesse, Board.settings.TITRE, tostring(sql.GetRanking())) end
           function Board.OnList(hasChanged)
               if hasChanged then return note('changed') end
               note(tostring(pcall(sql.GetNbRows, former)), tostring(sql.GetOnRace()))
               former = sql.GetRanking()
               note(sql.GetCell(former, 0, "Dossard"))
           end)"});
    EXPECT_EQ(Noted(), "4800 Finale nil");
    EXPECT_EQ(race.errors, QStringList("Tableau 3 : Standard.ini n'est pas un script"));
    List();
    boards->OnRace("7", 100);
    boards->OnInter(1, "7", 200, 2, 1);
    boards->OnInter(2, "7", 300, 3, 1);
    boards->OnPenalty("7", 4, 50);
    boards->OnFinish("7", 400);
    boards->OnPause();
    EXPECT_EQ(Noted(),
        "false nil, 12, OnRace 7 100, OnInter1 7 200 2 1, OnInter2 7 300 3 1, OnPenalty 7 4 50, OnFinish 7 400, "
        "OnPause");
    boards->OnRanked();
    List();
    EXPECT_EQ(Noted(), "changed, true nil, 12");
    boards->OnList(nullptr, nullptr, &race.results, nullptr);
    EXPECT_EQ(Noted(), "false nil, 7");
}

TEST_F(ScriptedBoards, AReloadedBoardKeepsItsPlaceAndTheNextStillHears)
{
    Open({"rdi.Open('Essai') function Board.OnFinish(bib) note(1, bib) bdi.Reload() note('closed') end "
          "function Board.OnList() note('list', sql.GetNbRows(sql.GetChrono())) end",
        "function Board.OnFinish(bib) note(2, bib) end"});
    List();
    Noted();
    for (const QString bib : {"7", "12"}) {
        boards->OnFinish(bib, 1);
        EXPECT_EQ(Noted(), QString("1 %1, 2 %1, list 3").arg(bib));
        EXPECT_EQ(OpenPreviewList().size(), 1);
    }
    boards.reset();
    EXPECT_EQ(OpenPreviewList().size(), 0);

    Open({"bdi.Reload()"});
    EXPECT_TRUE(WaitUntil([] { return Errors().contains("se recharge sans fin"); }));
}

TEST_F(ScriptedBoards, AnErrorIsShownOnceAndStopsNobody)
{
    CLuaVirtualMachine::timeLimit = std::chrono::seconds(2);
    Open({"function Board.OnRace(bib) note(1) error('oups') end function Board.OnPause() note('p') while true do end "
          "end",
        "function Board.OnRace(bib) note(2) end",
        "if"});
    for (int i = 0; i < 2; ++i) boards->OnPause(), boards->OnRace("7", 1);
    EXPECT_EQ(Noted(), "p, 1, 2, 1, 2");
    EXPECT_EQ(Errors().count("oups"), 1);
    EXPECT_TRUE(Errors().contains("Script3.LUA, ligne 2"));
}

TEST_F(ScriptedBoards, TheWindowMayCloseWhileAScriptWaits)
{
    Open({"function Board.OnFinish() sql.ShowTable(sql.GetChrono()) note('late') end",
        "function Board.OnFinish() note('late') end"});
    List();
    boards->OnFinish("7", 1); // the timing has not waited
    WillUse([this](QDialog& dialog) { boards.reset(), dialog.reject(); });
    EXPECT_EQ(Noted(), "");
}

TEST_F(ScriptedBoards, AttachADriverToAPortOrANetwork)
{
    BoardCable cable("COM3");
    Open(
        {R"(note(tostring(bdi.Attach(1, "Moklu.so", "COM3:9600")), tostring(bdi.Attach(1, "Script1.LUA", "COM3:9600:8:N:1:NONE")),
                  tostring(bdi.Attach(1, "Moklu.so", "COM4:9600:8:N:1:NONE")), tostring(bdi.Attach(1, "moklu.dll", ")" +
            cable.path + R"(:57600:8:N:1:NONE")))
             bdi.Write(1, 3, 2, "Zoé") bdi.Write(5, 1, 1, "nobody") bdi.Refresh()
             function Board.OnPause()
                 bdi.Attach(2, "reseau", "IP:UDP:10.0.0.5:4001", 4, 32)
                 bdi.Write(2, 1, 2, "é") bdi.Clear(2, 1, 2) bdi.Refresh(nil, 2, 3)
             end)"});
    EXPECT_EQ(Noted(), "false false false true");
    EXPECT_EQ(race.errors.size(), 3);
    EXPECT_TRUE(cable.Shows("3 Zoé"));
    boards->Redraw();
    EXPECT_TRUE(cable.Shows("3 Zoé"));
    trial.Calls();
    boards->OnPause();
    Settle();
    EXPECT_EQ(
        trial.Calls(), "SetPathApp;InitDll;10.0.0.5 1 4001;SetMatrix 4 32 0;é 1 2;Clear 1 2;Refresh 2 3;Refresh 2 3;");

    cable.Unplug();
    ASSERT_TRUE(WaitUntil([&] { return boards->Redraw(), race.errors.size() == 4; }));
    cable.PlugIn();
    cable.bytes.clear();
    List();
    EXPECT_TRUE(cable.Shows("3 Zoé"));
}

TEST_F(ScriptedBoards, NoArgumentHarmsTheProgram)
{
    Open({R"(local closed = rdi.Open("x") rdi.Close(closed)
             bdi.Attach(1, "Moklu.so", "IP:TCP:h:1")
             for _, call in pairs(bdi) do
                 for _, value in ipairs{1, -1, 2^31, -2^31, 0/0, "", ":", "/:::::", {}, closed, newproxy()} do
                     pcall(call, value) pcall(call, 1, value, value, value) pcall(call, "x", value, value)
                 end
             end
             note(tostring(pcall(bdi.Refresh, closed))))"});
    EXPECT_EQ(Noted(), "false");
    ExpectInReference({&BdiModule()});
}

TEST_F(ScriptedBoards, TheShippedRankingShowsTheRaceInItsWindowAndOnThePort)
{
    BoardCable cable("COM3");
    profile().Write("Tableau", {{"Dll", "Moklu.so"}, {"Ini", "Classement.lua"}, {"Port", "COM3"}, {"Vitesse", 115200}});
    race.GetBase().currentRun = 2;
    boards = OpenBoards(nullptr, race);
    List();
    EXPECT_TRUE(cable.Shows("3 12 DUPONT Jean 67,43 1"));
    boards->OnRace("3", 5000);
    EXPECT_TRUE(cable.Shows("1 3 LÉVY/ROUX 5,00"));
    const ReportDocument& window = OpenPreviewList().at(0)->document;
    const auto first = [&] { return window.GetObjectText(window.GetObjectCount() - 4); };
    EXPECT_EQ(first(), "   3 LÉVY/ROUX          5,00    ");
    boards->OnRace("", 0);
    EXPECT_TRUE(WaitUntil([&] { return first().trimmed().isEmpty(); })) << "its start was taken back";
    boards->OnInter(2, "3", 31000, 2, 1);
    EXPECT_TRUE(cable.Shows("1 3 LÉVY/ROUX 31,00 2"));
    boards->OnPenalty("3", 12, 50);
    EXPECT_TRUE(cable.Shows("1 3 LÉVY/ROUX porte 12 +50"));
    const auto finish = [&] {
        race.results.SetCellInt(0, "Tps_chrono2", 70000);
        boards->OnFinish("7", 70000);
        EXPECT_TRUE(cable.Shows("2 7 DUPONT 70,00"));
    };
    finish();
    race.results.SetCellInt(0, "Tps_chrono2", 0);
    EXPECT_TRUE(cable.Shows("2 7 DUPONT")) << "its time was taken away";
    boards->OnPause();
    EXPECT_TRUE(cable.Shows("1 CANOË-KAYAK"));

    OpenPreviewList().at(0)->close();
    finish();
    boards->OnRanked();
    Settle();
    EXPECT_EQ(OpenPreviewList().size(), 0) << "only who asks for it gets it back";
    List();
    Settle();
    EXPECT_EQ(OpenPreviewList().size(), 1);
    EXPECT_EQ(Errors(), "");
}
