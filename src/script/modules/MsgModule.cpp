#include "data/Base.h"
#include "script/LuaEngine.h"
#include "script/modules/Modules.h"
#include "ui/GridCtrlMessage.h"

using Log = CGridCtrlMessage;
using Text = const QString&;
using Colour = std::optional<int>; // 0xBBGGRR

template <> inline constexpr const char* luaKind<Log> = "un journal de msg encore ouvert";

static QColor ColourOf(Colour colour)
{
    return colour && *colour >= 0 && *colour <= 0xFFFFFF ? QColor(*colour & 0xFF, *colour >> 8 & 0xFF, *colour >> 16)
                                                         : QColor();
}

static LuaHandle Open(CLuaEngine& engine, Text title, bool mayCancel)
{
    LuaHandles& handles = engine.machine.handles;
    const LuaHandle handle = handles.Own(engine.IsInTransaction() // the usual one lets the times of a race in
                                             ? std::make_unique<Log>(title)
                                             : std::make_unique<Log>(engine.GetParent(), title, mayCancel));
    engine.machine.AfterThisCall([&handles, handle] { // else its owner stays grey after an error
        if (const Log* log = handles.Find<Log>(handle)) handles.TakeBack(log);
    });
    return handle;
}

const LuaModule& MsgModule()
{
    static const LuaModule module{"msg",
        {
            {"Open", &Open},
            {"AddLine",
                [](Log& log, Text text, Colour ink, Colour ground) {
                    log.AddLine(text, ColourOf(ink), ColourOf(ground));
                }},
            {"AddLineDefault", [](Log& log, Text text) { log.AddLine(text, Log::Success); }},
            {"AddLineError", [](Log& log, Text text) { log.AddLine(text, Log::Failure); }},
            {"SetLastLine",
                [](Log& log, Text text, Colour ink, Colour ground) {
                    log.SetLastLine(text, ColourOf(ink), ColourOf(ground));
                }},
            {"GetLastLine", [](const Log& log) { return log.GetLastLine(); }},
            {"IsCancelled", [](const Log& log) { return log.IsCancelled(); }},
            {"SetFinished", [](CLuaEngine& engine, Log& log) { engine.machine.handles.TakeBack(&log); }},
        }};
    return module;
}
