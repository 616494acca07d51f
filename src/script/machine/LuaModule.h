#pragma once
#include "script/machine/LuaType.h"

/// A constant, or a function whose arguments and results are converted by their C++ types (LuaType.h).
class LuaField {
public:
    LuaField(const char* name, LuaValue constant) : name(name), constant(std::move(constant)) {}
    template <class Enum>
        requires std::is_enum_v<Enum> && (!std::is_same_v<Enum, LuaHandle>)
    LuaField(const char* name, Enum constant) : LuaField(name, int(constant))
    {}
    template <class Function>
        requires requires(Function function) { std::function(function); }
    LuaField(const char* name, Function function)
        : name(name), run(Bind(std::move(function), static_cast<decltype(std::function(function))*>(nullptr)))
    {}

    const char* name;
    bool IsFunction() const { return bool(run); }
    void SetIn(lua_State* state) const; // the table on top; the field outlives the machine's calls

private:
    using Run = std::function<int(lua_State*)>;
    static int Enter(lua_State* state);

    template <class Parameter> static decltype(auto) Read(lua_State* state, int& last)
    {
        using T = std::remove_cvref_t<Parameter>;
        if constexpr (requires { T::isLuaEngine; }) {
            T* engine = dynamic_cast<T*>(CLuaVirtualMachine::Of(state).engine);
            if (!engine) throw LuaError("cette fonction n'est pas offerte à ce genre de script");
            return *engine;
        } else if constexpr (requires { LuaType<T>::isObject; }) {
            static_assert(std::is_reference_v<Parameter>, "an object is taken by reference");
            return LuaObjectAt<std::remove_reference_t<Parameter>>(state, ++last);
        } else return LuaType<T>::Read(state, ++last);
    }

    template <class Function, class Result, class... Parameter>
    static Run Bind(Function function, std::function<Result(Parameter...)>*)
    {
        return [function](lua_State* state) {
            [[maybe_unused]] int last = 0;
            std::tuple<decltype(Read<Parameter>(state, last))...> arguments{
                Read<Parameter>(state, last)...}; // in order
            if constexpr (std::is_void_v<Result>) return std::apply(function, std::move(arguments)), 0;
            else return LuaPush(state, std::apply(function, std::move(arguments)));
        };
    }

    LuaValue constant;
    Run run;
};

/// A global table of a script:
///
///     static const LuaModule module{"sql", {
///         {"NULL", -1},
///         {"NewTable", [](std::optional<QString> name) { return std::make_unique<CSqlTable>(name.value_or("")); }},
///         {"GetNbRows", [](const CSqlTable& table) { return table.GetNbRows(); }}}};
struct LuaModule {
    const char* name;
    std::vector<LuaField> fields;
};

/// For a function that Lua calls: a C++ exception becomes a script error. Lua's own are of another type, and pass.
template <class Body> int CatchForLua(lua_State* state, const Body& body)
{
    try {
        return body();
    } catch (const std::exception& error) {
        return luaL_error(state, "%s", error.what());
    }
}
