#pragma once
#include "devices/board/BoardDriverDll.h"
#include "devices/board/BoardSettings.h"
#include "script/LuaEngine.h"
class CLuaArrayBoard;
class CSqlTable;

/// A board that a script drives: in previews, through matrix drivers, or both. The script's table is `Board`.
class CLuaBoard : public CLuaEngine {
public:
    CLuaBoard(QWidget* parent, CLuaArrayBoard& owner, const BoardSettings& settings);
    void Start(); // runs the file that the settings name, then its function Open

    using Tables = std::array<const CSqlTable*, 4>; // on course, order, ranking, results; null: there is none
    void SetTables(const Tables& given);            // the handle of one that is not among them any more ends

    // ---- Its drivers

    bool Attach(int id, const QString& file, const QString& configuration, int lines, int columns, int option);
    BoardDriverDll* FindDriver(int id) const; // the first; null without one
    void RefreshDrivers(int first, int last);
    void ReopenPorts(); // that were lost
    void DeleteDrivers() { drivers.clear(); }

    void Redraw(); // its previews and all lines

    CLuaArrayBoard& owner; // until it is closed
    const BoardSettings settings;

private:
    Tables tables{};
    std::array<LuaHandle, 4> tableHandles{};
    std::vector<std::pair<int, std::unique_ptr<BoardDriverDll>>> drivers;
};

const LuaModule& BdiModule();
