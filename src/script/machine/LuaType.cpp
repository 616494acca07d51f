#include "script/machine/LuaType.h"
#include "core/Text1252.h"
#include <cmath>

static const char* WhatIsAt(lua_State* state, int index)
{
    switch (lua_type(state, index)) {
    case LUA_TNONE:
    case LUA_TNIL: return "nil";
    case LUA_TBOOLEAN: return "un booléen";
    case LUA_TNUMBER: return std::isfinite(lua_tonumber(state, index)) ? "un nombre" : "une division par zéro";
    case LUA_TSTRING: return "un texte";
    case LUA_TTABLE: return "une table Lua";
    case LUA_TFUNCTION: return "une fonction";
    default: return "un objet fermé ou d'une autre sorte";
    }
}

void RefuseArgument(lua_State* state, int index, const char* expected)
{
    lua_Debug frame{};
    if (lua_getstack(state, 0, &frame)) lua_getinfo(state, "n", &frame);
    throw LuaError(QString("%1, argument %2 : il faut %3, et non %4")
            .arg(frame.name ? frame.name : "fonction", QString::number(index), expected, WhatIsAt(state, index)));
}

LuaHandle LuaHandleAt(lua_State* state, int index)
{
    return lua_islightuserdata(state, index) ? LuaHandle(quintptr(lua_touserdata(state, index))) : LuaHandle::None;
}

bool LuaType<bool>::Read(lua_State* state, int index)
{
    if (lua_type(state, index) == LUA_TNUMBER) return lua_tonumber(state, index) != 0;
    if (!lua_isboolean(state, index) && !lua_isnoneornil(state, index)) RefuseArgument(state, index, "un booléen");
    return lua_toboolean(state, index);
}

double LuaType<double>::Read(lua_State* state, int index)
{
    const double number = lua_tonumber(state, index);
    if (number == 0 ? !lua_isnumber(state, index) : !std::isfinite(number)) RefuseArgument(state, index, "un nombre");
    return number;
}

int LuaType<int>::Read(lua_State* state, int index)
{
    return int(std::clamp<double>(LuaType<double>::Read(state, index), INT_MIN, INT_MAX));
}

QString LuaType<QString>::Read(lua_State* state, int index)
{
    size_t size = 0;
    const char* bytes = lua_tolstring(state, index, &size);
    if (!bytes) RefuseArgument(state, index, "un texte");
    return From1252(QByteArray::fromRawData(bytes, qsizetype(size))); // it may come from a file that the script read
}

QChar LuaType<QChar>::Read(lua_State* state, int index)
{
    const QString text = LuaType<QString>::Read(state, index);
    if (text.size() != 1) RefuseArgument(state, index, "un seul caractère");
    return text[0];
}

LuaHandle LuaType<LuaHandle>::Read(lua_State* state, int index)
{
    if (!lua_islightuserdata(state, index)) RefuseArgument(state, index, luaKind<void>);
    return LuaHandleAt(state, index);
}

LuaValue LuaType<LuaValue>::Read(lua_State* state, int index)
{
    switch (lua_type(state, index)) {
    case LUA_TBOOLEAN: return bool(lua_toboolean(state, index));
    case LUA_TNUMBER: return lua_tonumber(state, index);
    case LUA_TSTRING: return LuaType<QString>::Read(state, index);
    case LUA_TLIGHTUSERDATA: return LuaHandleAt(state, index);
    default: return {};
    }
}

LuaRest LuaType<LuaRest>::Read(lua_State* state, int index)
{
    LuaRest rest;
    for (; index <= lua_gettop(state); ++index) {
        if (lua_type(state, index) > LUA_TSTRING) RefuseArgument(state, index, "un texte ou un nombre");
        rest.push_back(LuaType<LuaValue>::Read(state, index));
    }
    return rest;
}

void LuaType<bool>::Push(lua_State* state, const bool& value) { lua_pushboolean(state, value); }
void LuaType<int>::Push(lua_State* state, const int& value) { lua_pushinteger(state, value); }
void LuaType<double>::Push(lua_State* state, const double& value) { lua_pushnumber(state, value); }

void LuaType<QString>::Push(lua_State* state, const QString& value)
{
    QStringEncoder toUtf8(QStringEncoder::Utf8, QStringEncoder::Flag::Stateless);
    QVarLengthArray<char, 512> bytes(toUtf8.requiredSpace(value.size())); // most cells need no heap
    lua_pushlstring(state, bytes.data(), size_t(toUtf8.appendToBuffer(bytes.data(), value) - bytes.data()));
}

void LuaType<LuaHandle>::Push(lua_State* state, const LuaHandle& value)
{
    if (value == LuaHandle::None) lua_pushnil(state);
    else lua_pushlightuserdata(state, reinterpret_cast<void*>(value));
}

void LuaType<LuaValue>::Push(lua_State* state, const LuaValue& value)
{
    std::visit(
        [state]<class T>(const T& held) {
            if constexpr (std::is_same_v<T, std::monostate>) lua_pushnil(state);
            else LuaType<T>::Push(state, held);
        },
        value);
}

void LuaType<LuaRest>::Push(lua_State* state, const LuaRest& values)
{
    luaL_checkstack(state, int(values.size()), "trop de valeurs");
    for (const LuaValue& value : values) LuaPush(state, value);
}

void LuaType<LuaRecord>::Push(lua_State* state, const LuaRecord& record)
{
    lua_createtable(state, 0, int(record.size()));
    for (const auto& [name, value] : record) {
        LuaPush(state, name);
        LuaPush(state, value);
        lua_rawset(state, -3);
    }
}
