#pragma once
#include "script/LuaDebugger.h"
#include "script/machine/LuaModule.h"
#include <deque>

/// A script file and its own table, the global that has its name ("report", "Board", "Menu"): the program sets fields of
/// it and calls the functions that the script has put there. Errors go to the debugger.
///
///     script.Set("title", title);
///     script.Set({"helloWorld", [this] { Tell(this, "Hello"); }});
///     if (script.RunFile(path)) script.Call("print", {parameter});
class CLuaScript {
public:
    CLuaScript(CLuaVirtualMachine& machine, CLuaDebugger& debugger, const char* name);

    bool RunFile(const QString& fileName, const QStringList& parameters = {}); // for FindFile; it gets them as "..."

    template <class T> void Set(const char* field, const T& value) // of a type of LuaType.h
    {
        WithTable([&](lua_State* state) { LuaPush(state, value), lua_setfield(state, -2, field); });
    }
    void Set(LuaField function);
    LuaValue Get(const char* field);
    bool HasFunction(const char* function);

    /// The first result; none when the function is missing or has failed.
    using Arguments = std::initializer_list<LuaValue>;
    std::optional<LuaValue> Call(const char* function, Arguments arguments = {});

    // ---- Events. Their errors open no box, and one that was stopped is not raised again.

    bool Raise(const char* event, Arguments arguments = {});        // false: the script has no such function
    bool Ask(const char* event, Arguments arguments, bool missing); // its answer, as a boolean or an odd number
    bool OnTimer(int id, LuaHandle preview);                        // the global function global_timer<id>

    bool OnList(bool hasChanged = false) { return Raise("OnList", {hasChanged}); }
    bool OnPause() { return Raise("OnPause"); }
    bool OnRace(const QString& bib, int time) { return Raise("OnRace", {bib, time}); }
    bool OnInter1(const QString& bib, int a, int b, int c) { return Raise("OnInter1", {bib, a, b, c}); }
    bool OnInter2(const QString& bib, int a, int b, int c) { return Raise("OnInter2", {bib, a, b, c}); }
    bool OnFinish(const QString& bib, int time) { return Raise("OnFinish", {bib, time}); }
    bool OnPenalty(const QString& bib, int a, int b) { return Raise("OnPenalty", {bib, a, b}); }

private:
    struct Outcome {
        bool exists = false;
        LuaValue result;
        std::optional<LuaFault> fault;
    };
    enum Scope { Own, Global };
    Outcome Invoke(Scope scope, const char* function, Arguments arguments);
    Outcome InvokeEvent(Scope scope, const char* event, Arguments arguments);
    bool PushTable(lua_State* state) const;
    void WithTable(const CLuaVirtualMachine::Body& body);
    bool Succeeded(const std::optional<LuaFault>& fault);

    CLuaVirtualMachine& machine;
    CLuaDebugger& debugger;
    const char* const name;
    std::deque<LuaField> functions; // Lua holds their addresses
    QList<QByteArray> stoppedEvents;
};
