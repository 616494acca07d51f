#include "devices/windows/scripts/LuaBoard.h"
#include "data/Base.h"
#include "designer/preview/ReportPreviewDialog.h"
#include "devices/windows/scripts/LuaArrayBoard.h"

CLuaBoard::CLuaBoard(QWidget* parent, CLuaArrayBoard& owner, const BoardSettings& settings)
    : CLuaEngine(parent, "Board", &owner.host.GetBase()), owner(owner), settings(settings)
{
    debugger.isModal = false;
    machine.Open(BdiModule());
    machine.SetGlobal("globalindex_luaboard", machine.handles.Lend(*this));
    LuaRecord keys;
    for (const auto& [key, value] : settings.ReadKeys()) keys.emplace_back(key, value);
    script.Set("settings", keys);
}

void CLuaBoard::Start()
{
    script.RunFile(FindBoardFile(settings.ini));
    script.Raise("Open");
}

void CLuaBoard::SetTables(const Tables& given)
{
    constexpr const char* globals[] = {
        "globalindex_onrace", "globalindex_order", "globalindex_ranking", "globalindex_chrono"};
    for (size_t i = 0; i < tables.size(); ++i) {
        const CSqlTable* table = given[i];
        if (std::exchange(tables[i], table) == table) continue;
        machine.handles.Release(tableHandles[i]);
        tableHandles[i] = table ? machine.handles.Follow<const CSqlTable>([table] { return table; }) : LuaHandle::None;
        machine.SetGlobal(globals[i], tableHandles[i]);
    }
}

bool CLuaBoard::Attach(int id, const QString& file, const QString& configuration, int lines, int columns, int option)
{
    constexpr size_t mostDrivers = 32; // a script that attaches at each event would use up the program's files
    if (drivers.size() >= mostDrivers) throw LuaError("ce script a attaché trop de pilotes");
    auto driver = std::make_unique<BoardDriverDll>(file);
    if (!driver->Load() || !driver->Connect(configuration)) {
        owner.host.LogLink(driver->GetErrorText(), false);
        return false;
    }
    driver->link.onLost = [this](const QString& text) { owner.host.LogLink(text, false); };
    driver->SetMatrix(lines, columns, option);
    drivers.emplace_back(id, std::move(driver));
    return true;
}

BoardDriverDll* CLuaBoard::FindDriver(int id) const
{
    const auto found = std::ranges::find_if(drivers, [id](const auto& entry) { return entry.first == id; });
    return found == drivers.end() ? nullptr : found->second.get();
}

void CLuaBoard::RefreshDrivers(int first, int last)
{
    for (const auto& [id, driver] : drivers) driver->Refresh(first, last);
}

void CLuaBoard::ReopenPorts()
{
    for (const auto& [id, driver] : drivers) {
        if (!driver->link.IsDown()) continue;
        if (driver->link.Reopen()) driver->Refresh(0, -1);
        else owner.host.LogLink(driver->link.GetErrorText(), false);
    }
}

void CLuaBoard::Redraw()
{
    for (Preview* preview : GetPreviews()) preview->RedrawObject();
    RefreshDrivers(0, -1);
}
