#pragma once
#include "script/machine/LuaVirtualMachine.h"
#include <lauxlib.h>
#include <tuple>

/// How a C++ type is read from the arguments of a script, and given to it.
///
///     int, double, QString            a number, a text; Lua turns one into the other
///     an enum                         a result: its number
///     bool                            also a number; nil is false
///     std::optional<T>                T or nil
///     std::vector<T>, QList<T>        a table with the keys 1, 2 ...
///     std::tuple<T...>                several results
///     T&, const T&                    of any other class: the handle of a living T
///     std::unique_ptr<T>              a result: a new handle, or nil
///     CLuaEngine&                     or a class derived from it: the engine that runs the script; takes no argument
///
/// and those of LuaValue.h. A module adds a type of its own by a specialisation with a Read or a Push.
template <class T> struct LuaType;

[[noreturn]] void RefuseArgument(lua_State* state, int index, const char* expected); // "un nombre"
LuaHandle LuaHandleAt(lua_State* state, int index);                                  // None for any other value

template <class T> int LuaPush(lua_State* state, T&& value) // answers how many values that makes
{
    const int top = lua_gettop(state);
    LuaType<std::decay_t<T>>::Push(state, std::forward<T>(value));
    return lua_gettop(state) - top;
}

/// What an error calls a kind of handle; specialised beside the module that reads it.
template <class T> inline constexpr const char* luaKind = "un objet encore ouvert";

template <class T> T& LuaObjectAt(lua_State* state, int index)
{
    const LuaHandles& handles = CLuaVirtualMachine::Of(state).handles;
    const LuaHandle handle = LuaHandleAt(state, index);
    if (T* object = handles.Find<T>(handle)) return *object;
    RefuseArgument(state, index, handles.Find<const T>(handle) ? "une copie modifiable" : luaKind<std::decay_t<T>>);
}

template <class T> struct LuaType {
    static constexpr bool isObject = true;
};

template <> struct LuaType<QChar> {
    static QChar Read(lua_State* state, int index);
};

#define LUA_PLAIN_TYPE(T)                                                                                              \
    template <> struct LuaType<T> {                                                                                    \
        static T Read(lua_State* state, int index);                                                                    \
        static void Push(lua_State* state, const T& value);                                                            \
    }
LUA_PLAIN_TYPE(bool);
LUA_PLAIN_TYPE(int);
LUA_PLAIN_TYPE(double);
LUA_PLAIN_TYPE(QString);
LUA_PLAIN_TYPE(LuaHandle);
LUA_PLAIN_TYPE(LuaValue);
LUA_PLAIN_TYPE(LuaRest);
#undef LUA_PLAIN_TYPE

template <> struct LuaType<LuaRecord> {
    static void Push(lua_State* state, const LuaRecord& record);
};

template <> struct LuaType<const char*> {
    static void Push(lua_State* state, const char* text) { lua_pushstring(state, text); }
};

template <class T>
    requires std::is_enum_v<T>
struct LuaType<T> {
    static void Push(lua_State* state, T value) { lua_pushinteger(state, lua_Integer(value)); }
};

template <class T> struct LuaType<std::optional<T>> {
    static std::optional<T> Read(lua_State* state, int index)
    {
        return lua_isnoneornil(state, index) ? std::nullopt : std::optional<T>(LuaType<T>::Read(state, index));
    }
    static void Push(lua_State* state, std::optional<T> value)
    {
        if (value) LuaPush(state, std::move(*value));
        else lua_pushnil(state);
    }
};

template <class List> struct LuaListType {
    static List Read(lua_State* state, int index)
    {
        if (!lua_istable(state, index)) RefuseArgument(state, index, "une liste");
        List list;
        for (int key = 1; lua_rawgeti(state, index, key), !lua_isnil(state, -1); ++key, lua_pop(state, 1))
            list.push_back(LuaType<typename List::value_type>::Read(state, lua_gettop(state)));
        lua_pop(state, 1);
        return list;
    }
    static void Push(lua_State* state, const List& list)
    {
        lua_createtable(state, int(list.size()), 0);
        for (int key = 0; const auto& element : list) {
            LuaPush(state, element);
            lua_rawseti(state, -2, ++key);
        }
    }
};
template <class T> struct LuaType<std::vector<T>> : LuaListType<std::vector<T>> {};
template <class T> struct LuaType<QList<T>> : LuaListType<QList<T>> {};

template <class... T> struct LuaType<std::tuple<T...>> {
    static void Push(lua_State* state, std::tuple<T...> values)
    {
        std::apply([&](auto&... value) { (LuaPush(state, std::move(value)), ...); }, values);
    }
};

template <class T> struct LuaType<std::unique_ptr<T>> {
    static void Push(lua_State* state, std::unique_ptr<T> object)
    {
        LuaPush(state, CLuaVirtualMachine::Of(state).handles.Own(std::move(object)));
    }
};
