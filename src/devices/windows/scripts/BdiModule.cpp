// The module bdi: the drivers of a scripted board, by the numbers that its script gave them.
#include "designer/preview/ReportPreviewDialog.h"
#include "devices/windows/scripts/LuaArrayBoard.h"

using Text = const QString&;
using OptionalInt = std::optional<int>;

static bool Attach(
    CLuaBoard& board, int id, Text file, Text configuration, OptionalInt lines, OptionalInt columns, OptionalInt option)
{
    return board.Attach(id, file, configuration, lines.value_or(0), columns.value_or(0), option.value_or(0));
}

static void Write(CLuaBoard& board, int id, int line, int column, Text text)
{
    if (BoardDriverDll* driver = board.FindDriver(id)) driver->SetText(line, column, text);
}

static void Clear(CLuaBoard& board, int id, OptionalInt first, OptionalInt last)
{
    if (BoardDriverDll* driver = board.FindDriver(id)) driver->Clear(first.value_or(0), last.value_or(-1));
}

static void SpecialCommands(CLuaBoard& board, int id, Text command)
{
    if (BoardDriverDll* driver = board.FindDriver(id)) driver->SpecialCommands(command);
}

static void Refresh(CLuaBoard& board, std::optional<LuaHandle> window, OptionalInt first, OptionalInt last)
{
    auto* preview = board.machine.handles.Find<CReportPreviewDialog>(window.value_or(LuaHandle::None));
    if (window && !preview) throw LuaError("Refresh : il faut un aperçu ouvert, ou nil");
    if (preview) preview->RedrawObject();
    board.RefreshDrivers(first.value_or(0), last.value_or(-1));
}

static void Reload(CLuaBoard& board, std::optional<QString> file)
{
    board.owner.Reload(board, file.value_or(board.settings.ini));
}

const LuaModule& BdiModule()
{
    static const LuaModule module{"bdi",
        {
            {"Attach", &Attach},
            {"Write", &Write},
            {"Clear", &Clear},
            {"SpecialCommands", &SpecialCommands},
            {"Refresh", &Refresh},
            {"Reload", &Reload},
        }};
    return module;
}
