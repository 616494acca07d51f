// Display boards on a race of 5,000 boats: what a page of 30 fields costs the timing, what its texts and a script's
// event cost, and the memory that they leave behind.
#include "core/Profile.h"
#include "devices/windows/OpenBoards.h"
#include "PseudoTerminal.h"
#include "script/LuaEngine.h"
#include "timing/race/RaceDesk.h"
#include "timing/Slalom.h"
#include <malloc.h>
#include <QCoreApplication>
#include <QDir>
#include <QElapsedTimer>

namespace {

constexpr int nbBoats = 5000;

void Choose(const QString& name, const QString& text)
{
    QDir().mkpath(HomeFolder() + "Tableau");
    SaveFile(HomeFolder() + "Tableau/" + name, text.toUtf8());
    profile().Write("Tableau", {{"Dll", "Moklu.so"}, {"Ini", name}, {"Port", "COM3"}, {"Vitesse", 115200}});
}

QString PageOfThirtyFields()
{
    QString text = "[Course]\n";
    for (int line = 1; const QString kind : {"E", "A", "C1", "C2", "O_M1", "O_P1"}) {
        const QString table = kind.startsWith('C') ? "ChronoOrder::" : "ChronoGeneral::";
        for (int n = 1; const QString column : {"Dossard", "Bateau", "Club", "CltM", "TpsM"}) {
            const QString content = kind == "E" && n == 5 ? "::TPSPENA" : table + column;
            text +=
                QString("Ligne_%1_%2=%3|%4|%5|%6\n").arg(line).arg(n).arg(kind, content).arg(n * 12 - 11).arg(n * 12);
            ++n;
        }
        ++line;
    }
    return text;
}

// The freed blocks that malloc keeps at hand count too, some tens of kilobytes. To leave them out:
// GLIBC_TUNABLES=glibc.malloc.tcache_count=0
double Allocated()
{
    QCoreApplication::processEvents();
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    return double(mallinfo2().uordblks) / 1024;
}

// Both kinds of finish in turns, so that the disk slows them alike.
void Storing(RaceDesk& desk, Boards& board)
{
    std::vector<double> times[2];
    for (int bib = nbBoats; bib > nbBoats - 400; --bib) {
        desk.boards.boards = bib % 2 ? &board : nullptr;
        QElapsedTimer stopwatch;
        stopwatch.start();
        desk.Queue([&] {
            const bool isStored = desk.Store({{.bib = bib, .time = 90000 + bib}});
            times[bib % 2].push_back(double(stopwatch.nsecsElapsed()) / 1e6);
            return isStored;
        });
        QCoreApplication::processEvents();
    }
    desk.boards.boards = nullptr;
    Report({"a finish to its row, on a port that nobody reads / no board",
               Percentile(times[1], 50),
               Percentile(times[0], 50)},
        Ratio(1.1));
}

void LineBoard(RaceDesk& desk)
{
    const PseudoTerminal unread;
    Choose("Trente.ini", PageOfThirtyFields());
    const auto board = OpenBoards(nullptr, desk.boards);
    Require(board->HasDriver(), "line board");
    Storing(desk, *board);

    int count = 0;
    const auto run = [&] { board->ShowBibTime(nbBoats - 500, true, false, ++count * 100, "%xs,%1f"); };
    const auto finish = [&] { board->ShowCompetitor({.bib = nbBoats - ++count % 400, .finished = true}); };
    Report({"a running time into its lines", Time(run)}, AtMost(0.2));
    Report({"a finish into its lines", Time(finish)}, AtMost(1));

    const double before = Allocated();
    for (int event = 0; event < 100'000; ++event) event % 100 ? run() : finish();
    Report({"memory after 100,000 events / before", Allocated(), before, "kB"}, Ratio(1.001));
}

void Script(RaceDesk& desk)
{
    const QString text =
        "function Board.OnRace(bib, time) last = bib .. time end function Board.OnPause() bdi.Reload() end";
    Choose("Court.lua", text);
    const auto board = OpenBoards(nullptr, desk.boards);
    const auto raise = [&](int count) {
        for (int time = 0; time < count; ++time) board->OnRace("12", time), QCoreApplication::sendPostedEvents();
    };

    const std::unique_ptr<lua_State, void (*)(lua_State*)> bare(luaL_newstate(), lua_close);
    Require(luaL_dostring(bare.get(), qPrintable("Board = {} " + text + " f = Board.OnRace")) == 0, "bare script");
    const auto call = [state = bare.get()] {
        for (int time = 0; time < 1000; ++time) {
            lua_getglobal(state, "f");
            lua_pushstring(state, "12");
            lua_pushinteger(state, time);
            lua_call(state, 2, 0);
        }
    };
    const std::vector<double> times = TimeInTurns({[&] { raise(1000); }, call});
    Report({"a script's event / twice the bare call and 20 µs", times[0], 2 * times[1] + 20, "µs"}, Ratio(1));

    const auto reload = [&](int count) {
        for (; count > 0; --count) board->OnPause(), Allocated(), Allocated();
    };
    reload(10);
    const double before = Allocated();
    raise(100'000);
    reload(1000);
    Report({"memory after 100,000 events and 1,000 reloads / before", Allocated(), before, "kB"}, Ratio(1.001));
}

}

void Measure()
{
    const Slalom race(nbBoats);
    RaceDesk desk(race.base);
    LineBoard(desk);
    Script(desk);
    ReleaseScripts();
}
