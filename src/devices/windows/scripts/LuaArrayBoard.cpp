#include "devices/windows/scripts/LuaArrayBoard.h"
#include "results/TimedBibs.h"

CLuaArrayBoard::CLuaArrayBoard(QWidget* parent, IBoardHost& host) : host(host), parent(parent)
{
    for (int number = 1;; ++number) {
        const BoardSettings settings(number);
        if (settings.ini.isEmpty()) break;
        const QString name = QString("Tableau %1 : %2").arg(number).arg(settings.ini);
        if (!settings.IsScript()) host.LogLink(name + " n'est pas un script", false);
        else if (FindBoardFile(settings.ini).isEmpty()) host.LogLink(name + " introuvable", false);
        else boards.push_back(std::make_unique<CLuaBoard>(parent, *this, settings));
    }
    Broadcast([](CLuaBoard& board) { board.Start(); });
}

// Its script may be running: it goes once that call has returned, but its ports are free at once.
static void CloseBoard(std::unique_ptr<CLuaBoard> board)
{
    board->DeleteDrivers();
    DisposeOf(std::move(board));
}

CLuaArrayBoard::~CLuaArrayBoard()
{
    for (auto& board : boards) CloseBoard(std::move(board));
}

// A board keeps its place in the list, also when it is reloaded. The window may close while a script waits.
void CLuaArrayBoard::Broadcast(std::function<void(CLuaBoard&)> event)
{
    const auto raise = [this, event = std::move(event)] {
        const QPointer alive(this);
        for (size_t place = 0; alive && place < boards.size(); ++place) event(*boards[place]);
    };
    QMetaObject::invokeMethod(this, raise, Qt::QueuedConnection);
}

void CLuaArrayBoard::Redraw()
{
    Broadcast([](CLuaBoard& board) { board.Redraw(); });
}

void CLuaArrayBoard::OnList(CSqlTable* onRace, CSqlTable* order, CSqlTable* ranking, CSqlTable* chrono)
{
    tables = {onRace, order, ranking, chrono};
    for (const auto& board : boards) {
        board->SetTables(tables);
        board->ReopenPorts();
    }
    Broadcast([](CLuaBoard& board) { board.script.OnList(); });
}

void CLuaArrayBoard::OnRanked()
{
    Broadcast([](CLuaBoard& board) { board.script.OnList(true); });
}

void CLuaArrayBoard::OnPause()
{
    Broadcast([](CLuaBoard& board) { board.script.OnPause(); });
}

// Scripts write it as it comes.
static QString Written(const QString& bib) { return IsBib(bib) ? bib : QString(); }

void CLuaArrayBoard::OnRace(const QString& bib, int time)
{
    Broadcast([=](CLuaBoard& board) { board.script.OnRace(Written(bib), time); });
}

void CLuaArrayBoard::OnInter(int point, const QString& bib, int time, int rank, int categoryRank)
{
    const auto event = point == 1 ? &CLuaScript::OnInter1 : &CLuaScript::OnInter2;
    Broadcast([=](CLuaBoard& board) { (board.script.*event)(Written(bib), time, rank, categoryRank); });
}

void CLuaArrayBoard::OnFinish(const QString& bib, int time)
{
    Broadcast([=](CLuaBoard& board) { board.script.OnFinish(Written(bib), time); });
}

void CLuaArrayBoard::OnPenalty(const QString& bib, int gate, int seconds)
{
    Broadcast([=](CLuaBoard& board) { board.script.OnPenalty(Written(bib), gate, seconds); });
}

void CLuaArrayBoard::Reload(CLuaBoard& board, const QString& file)
{
    constexpr int mostInARow = 10;
    if (reloadsInARow >= mostInARow) throw LuaError("ce script se recharge sans fin");
    if (!file.endsWith(".lua", Qt::CaseInsensitive) || FindBoardFile(file).isEmpty())
        throw LuaError("script introuvable : " + file);
    BoardSettings settings = board.settings;
    settings.ini = file;

    const auto found = std::ranges::find(boards, &board, &std::unique_ptr<CLuaBoard>::get);
    CloseBoard(std::exchange(*found, std::make_unique<CLuaBoard>(parent, *this, settings)));
    (*found)->SetTables(tables);
    const auto restart = std::bind_front(&CLuaArrayBoard::Restart, this, found - boards.begin(), reloadsInARow + 1);
    QMetaObject::invokeMethod(this, [restart] { restart(); }, Qt::QueuedConnection);
}

void CLuaArrayBoard::Restart(size_t place, int reloads)
{
    const QPointer alive(this);
    CLuaBoard& board = *boards[place];
    reloadsInARow = reloads;
    board.Start();
    board.script.OnList();
    if (alive) reloadsInARow = 0;
}
