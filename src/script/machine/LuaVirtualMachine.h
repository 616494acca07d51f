#pragma once
#include "script/machine/LuaValue.h"
#include <chrono>
#include <optional>
#include <QStringList>
class CLuaEngine;
struct lua_Debug;
struct lua_State;
struct LuaModule;

/// Why a call failed, and where.
struct LuaFault {
    enum Kind { Error, Syntax, Stopped } kind = Error; // stopped: for its time, or for what it made the program hold
    QString file = {};
    int line = 0; // 0: unknown
    QString message = {};
    QStringList callers = {}; // "Podiums.lua, ligne 12", the nearest first
};

/// A Lua state with the standard libraries, which no mistake in a script leaves: every entry is protected, a call has a
/// time, the whole has a size.
class CLuaVirtualMachine {
    using Time = std::chrono::steady_clock;

public:
    explicit CLuaVirtualMachine(CLuaEngine* engine = nullptr);
    ~CLuaVirtualMachine();
    CLuaVirtualMachine(const CLuaVirtualMachine&) = delete;
    static CLuaVirtualMachine& Of(lua_State* state);

    CLuaEngine* const engine;
    LuaHandles handles;

    static inline std::chrono::milliseconds timeLimit{10'000};
    static constexpr size_t memoryLimit = 256 << 20;

    void Open(const LuaModule& module); // which outlives the machine; it adds to a table that has its name already
    void SetGlobal(const char* name, const LuaValue& value);
    LuaValue GetGlobal(const char* name);

    /// The one way into Lua. Calls may nest, each with a time of its own.
    using Body = std::function<void(lua_State*)>;
    std::optional<LuaFault> Protect(const Body& body);
    bool IsRunning() const { return call; }

    // For a function that the running call has called
    bool MustStop(); // a long one asks now and then
    void AfterThisCall(std::function<void()> tidyUp) { call->tidyUps.push_back(std::move(tidyUp)); }

    void Halt(); // for good: the calls that run end without a fault to show, and there is no other
    bool IsHalted() const { return isHalted; }

    /// While one stands, the time of the running call does not count: for a dialog, or to write a file.
    class Pause {
    public:
        explicit Pause(CLuaVirtualMachine& machine) : machine(machine) {}
        ~Pause();
        Pause(const Pause&) = delete;

    private:
        CLuaVirtualMachine& machine;
        const Time::time_point start = Time::now();
    };

    // ---- Files, in UTF-8 or Windows-1252

    QString folder; // of the script

    /// As FindFile: in the script's folder, else in Script, else in the home or program folder itself. Empty without one.
    QString FindBesideScript(const QString& name) const;
    QString PathToWrite(const QString& name) const;              // that file, or a new one; never of the program folder
    static void LoadFile(lua_State* state, const QString& path); // pushes its function, or raises an error

private:
    struct Call {
        const Body& body;
        Time::time_point deadline, nextWeighing;
        std::optional<qint64> firstWeight = {};
        std::optional<LuaFault> fault = {};
        std::vector<std::function<void()>> tidyUps = {};
        bool IsStopped() const { return fault && fault->kind == LuaFault::Stopped; }
    };
    static void* Allocate(void* machine, void* block, size_t oldSize, size_t newSize);
    static void Watch(lua_State* state, lua_Debug*);
    static int RunBody(lua_State* state);
    static int NoteError(lua_State* state);
    QString Excess();
    bool MustStop(lua_State* thread);

    size_t used = 0;
    Call* call = nullptr; // the innermost
    bool isHalted = false;
    int runBody = 0, noteError = 0; // in the registry, since pushing them anew could fail unprotected
    lua_State* state = nullptr;
};
