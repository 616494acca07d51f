#pragma once
#include "devices/Boards.h"
#include "devices/windows/scripts/LuaBoard.h"

/// The scripted boards of a timing window. They hear of each event in their order, from the event loop: the timing has
/// done its step by then, and goes on even while a script waits in a dialog.
class CLuaArrayBoard : public QObject, public Boards {
public:
    CLuaArrayBoard(QWidget* parent, IBoardHost& host); // those of the settings, up to the first that names no file
    ~CLuaArrayBoard() override;

    bool HasScripts() const override { return !boards.empty(); }
    void Redraw() override;
    void OnList(
        CSqlTable* onRace, CSqlTable* order, CSqlTable* ranking, CSqlTable* chrono) override; // and lost ports open
    void OnRanked() override;
    void OnPause() override;
    void OnRace(const QString& bib, int time) override;
    void OnInter(int point, const QString& bib, int time, int rank, int categoryRank) override;
    void OnFinish(const QString& bib, int time) override;
    void OnPenalty(const QString& bib, int gate, int seconds) override;

    /// For a script: its board is closed at once, and one with that file takes its place.
    void Reload(CLuaBoard& board, const QString& file);

    IBoardHost& host;

private:
    void Broadcast(std::function<void(CLuaBoard&)> event);
    void Restart(size_t place, int reloads);

    QWidget* const parent;
    std::vector<std::unique_ptr<CLuaBoard>> boards;
    CLuaBoard::Tables tables{};
    int reloadsInARow = 0; // that led to the script which is starting
};
