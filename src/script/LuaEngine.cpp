#include "script/LuaEngine.h"
#include "data/Base.h"
#include "designer/preview/ReportPreviewDialog.h"
#include "script/modules/Modules.h"

// ---- The engines that nobody else owns

static std::vector<std::unique_ptr<CLuaEngine>> kept;

static void ReleaseIdleEngines()
{
    const auto isDone = [](const auto& engine) { return engine->GetPreviews().isEmpty(); };
    std::erase_if(kept, [&](const auto& engine) {
        return isDone(engine) && !engine->machine.IsRunning() && !engine->debugger.IsInBox();
    });
    if (std::ranges::any_of(kept, isDone)) QTimer::singleShot(100, ReleaseIdleEngines); // it waits in a dialog
}

// Never at once: whoever asks may have been called by that engine.
static void ReleaseIdleEnginesSoon() { QTimer::singleShot(0, ReleaseIdleEngines); }

void KeepWhileShown(std::unique_ptr<CLuaEngine> engine)
{
    if (!engine) return;
    kept.push_back(std::move(engine));
    ReleaseIdleEnginesSoon();
}

void DisposeOf(std::unique_ptr<CLuaEngine> engine)
{
    if (engine) engine->Close();
    KeepWhileShown(std::move(engine));
}

void ReleaseScripts() { kept.clear(); }

// ---- One engine

static int Trace(lua_State* state) // as Lua's print writes its arguments
{
    return CatchForLua(state, [state] {
        QStringList texts;
        for (int index = 1, count = lua_gettop(state); index <= count; ++index) {
            lua_getglobal(state, "tostring");
            lua_pushvalue(state, index);
            lua_call(state, 1, 1);
            texts << LuaType<LuaValue>::Read(state, -1).ToText();
            lua_pop(state, 1);
        }
        CLuaVirtualMachine& machine = CLuaVirtualMachine::Of(state);
        if (!machine.IsHalted()) machine.engine->debugger.Trace(texts.join('\t'));
        return 0;
    });
}

CLuaEngine::CLuaEngine(QWidget* parent, const char* scriptName, CBase* base)
    : script(machine, debugger, scriptName), parent(parent), base(base)
{
    for (const LuaModule* module : LuaModules()) machine.Open(*module);
    machine.Protect([](lua_State* state) {
        lua_register(state, "trace", Trace);
        lua_register(state, "print", Trace);
    });
    if (base) machine.SetGlobal("globalindex_sql", machine.handles.Lend(*base));
    if (parent) machine.SetGlobal("globalindex_parent", machine.handles.Lend(*parent));
}

CLuaEngine::~CLuaEngine() { Close(); }

QWidget* CLuaEngine::GetParent() const { return qobject_cast<QWidget*>(parent); }

CBase& CLuaEngine::GetBase() const
{
    if (!base) throw LuaError("ce script n'a pas de base de données");
    return *base;
}

bool CLuaEngine::IsInTransaction() const { return base && base->driver.GetTransactionLevel() > 0; }

CLuaVirtualMachine::Pause CLuaEngine::PauseForDialog()
{
    if (IsInTransaction()) throw LuaError("aucune fenêtre ne peut attendre l'utilisateur pendant une transaction");
    return CLuaVirtualMachine::Pause(machine);
}

LuaHandle CLuaEngine::HandleOf(Preview& preview) { return machine.handles.Lend(preview); }

LuaHandle CLuaEngine::Adopt(Preview& preview)
{
    preview.SetLuaEngine(this);
    if (!previews.contains(&preview)) previews << &preview;
    return HandleOf(preview);
}

void CLuaEngine::Close()
{
    machine.Halt();
    for (Preview* preview : std::exchange(previews, {})) {
        preview->SetLuaEngine(nullptr);
        preview->CloseUnasked();
    }
}

void CLuaEngine::OnClosed(Preview& preview)
{
    previews.removeOne(&preview);
    machine.handles.TakeBack(&preview);
    ReleaseIdleEnginesSoon();
}

// ---- Events

bool CLuaEngine::OnTimer(Preview& preview, int id) { return script.OnTimer(id, HandleOf(preview)); }

bool CLuaEngine::OnClickObject(Preview& preview, CDiagramEntity& object)
{
    return script.Raise("OnClickObject", {HandleOf(preview), object.GetIndex()});
}

bool CLuaEngine::OnInputObject(Preview& preview, CDiagramEntity& object)
{
    return script.Raise("OnInputObject", {HandleOf(preview), object.GetIndex()});
}

bool CLuaEngine::OnInputChange(Preview& preview, CDiagramEntity& object, const QString& text)
{
    return script.Ask("OnInputChange", {HandleOf(preview), object.GetIndex(), text}, true);
}

bool CLuaEngine::OnInputSave(Preview& preview, CDiagramEntity& object, const QString& text)
{
    return script.Ask("OnInputSave", {HandleOf(preview), object.GetIndex(), text}, true);
}

bool CLuaEngine::OnMouseOverObject(Preview& preview, CDiagramEntity& object)
{
    return script.Ask("OnMouseOverObject", {HandleOf(preview), object.GetIndex()}, true);
}

bool CLuaEngine::OnMouseLeaveObject(Preview& preview, CDiagramEntity& object)
{
    return script.Ask("OnMouseLeaveObject", {HandleOf(preview), object.GetIndex()}, true);
}

bool CLuaEngine::OnContextMenu(Preview& preview) { return script.Raise("OnContextMenu", {HandleOf(preview)}); }

bool CLuaEngine::OnSize(Preview& preview)
{
    return script.Raise("OnSize", {HandleOf(preview), preview.width(), preview.height()});
}
