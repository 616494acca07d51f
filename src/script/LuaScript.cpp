#include "script/LuaScript.h"
#include "core/Folders.h"

CLuaScript::CLuaScript(CLuaVirtualMachine& machine, CLuaDebugger& debugger, const char* name)
    : machine(machine), debugger(debugger), name(name)
{
    machine.Protect([name](lua_State* state) {
        lua_newtable(state);
        lua_setglobal(state, name);
    });
}

bool CLuaScript::Succeeded(const std::optional<LuaFault>& fault)
{
    if (fault && !machine.IsHalted()) debugger.Report(*fault);
    return !fault;
}

bool CLuaScript::RunFile(const QString& fileName, const QStringList& parameters)
{
    const QString found = FindFile(fileName), path = found.isEmpty() ? fileName : found;
    const QFileInfo file(path);
    machine.folder = file.absolutePath();
    debugger.scriptName = file.fileName();
    return Succeeded(machine.Protect([&](lua_State* state) {
        CLuaVirtualMachine::LoadFile(state, path);
        lua_call(state, LuaPush(state, LuaRest{{parameters.begin(), parameters.end()}}), 0);
    }));
}

// ---- Its table

// By its name each time, since a script may begin with "report = {}".
bool CLuaScript::PushTable(lua_State* state) const
{
    lua_getglobal(state, name);
    return lua_istable(state, -1);
}

void CLuaScript::WithTable(const CLuaVirtualMachine::Body& body)
{
    Succeeded(machine.Protect([&](lua_State* state) {
        if (PushTable(state)) body(state);
    }));
}

void CLuaScript::Set(LuaField function)
{
    const LuaField& kept = functions.emplace_back(std::move(function));
    WithTable([&kept](lua_State* state) { kept.SetIn(state); });
}

LuaValue CLuaScript::Get(const char* field)
{
    LuaValue value;
    WithTable([&](lua_State* state) { lua_getfield(state, -1, field), value = LuaType<LuaValue>::Read(state, -1); });
    return value;
}

bool CLuaScript::HasFunction(const char* function)
{
    bool has = false;
    WithTable([&](lua_State* state) { lua_getfield(state, -1, function), has = lua_isfunction(state, -1); });
    return has;
}

// ---- Calls

CLuaScript::Outcome CLuaScript::Invoke(Scope scope, const char* function, Arguments arguments)
{
    Outcome outcome;
    outcome.fault = machine.Protect([&](lua_State* state) {
        if (scope == Own && !PushTable(state)) return;
        lua_getfield(state, scope == Own ? -1 : LUA_GLOBALSINDEX, function);
        outcome.exists = lua_isfunction(state, -1);
        if (!outcome.exists) return;
        for (const LuaValue& argument : arguments) LuaPush(state, argument);
        lua_call(state, int(arguments.size()), 1);
        outcome.result = LuaType<LuaValue>::Read(state, -1);
    });
    return outcome;
}

std::optional<LuaValue> CLuaScript::Call(const char* function, Arguments arguments)
{
    const Outcome outcome = Invoke(Own, function, arguments);
    if (!Succeeded(outcome.fault) || !outcome.exists) return {};
    return outcome.result;
}

CLuaScript::Outcome CLuaScript::InvokeEvent(Scope scope, const char* event, Arguments arguments)
{
    if (stoppedEvents.contains(event)) return {};
    Outcome outcome = Invoke(scope, event, arguments);
    if (!outcome.fault || machine.IsHalted()) return outcome;
    if (outcome.fault->kind == LuaFault::Stopped) stoppedEvents << event;
    debugger.ReportAside(*outcome.fault);
    return outcome;
}

bool CLuaScript::Raise(const char* event, Arguments arguments) { return InvokeEvent(Own, event, arguments).exists; }

bool CLuaScript::Ask(const char* event, Arguments arguments, bool missing)
{
    const Outcome outcome = InvokeEvent(Own, event, arguments);
    return outcome.exists ? outcome.result.ToInt() & 1 : missing;
}

bool CLuaScript::OnTimer(int id, LuaHandle preview)
{
    return InvokeEvent(Global, QByteArray("global_timer" + QByteArray::number(id)).constData(), {preview}).exists;
}
