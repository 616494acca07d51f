#pragma once
#include "report/Rdi.h"
#include "script/modules/Modules.h"

/// How the functions of the module rdi read their arguments, so that most of Rdi.h and ReportDocument is bound as it is.

/// The handle of a preview, or of the document without a window that an export prints into. Never null.
template <> struct LuaType<RdiDoc> {
    static RdiDoc Read(lua_State* state, int index);
};

template <> struct LuaType<Position> { // nil is FREE
    static Position Read(lua_State* state, int index);
};

template <> struct LuaType<StyledText> {
    static StyledText Read(lua_State* state, int index) { return LuaType<QString>::Read(state, index); }
};

template <> struct LuaType<char> { // a letter, as a text
    static char Read(lua_State* state, int index);
    static void Push(lua_State* state, char letter) { lua_pushlstring(state, &letter, 1); }
};

template <> struct LuaType<QSize> { // two results
    static void Push(lua_State* state, QSize size) { LuaPush(state, std::tuple(size.width(), size.height())); }
};

/// The field at the end of a path of members: FieldOf<CArvContext, &CArvContext::font, &ReportFont::size> is int.
template <class Object, auto... path> using FieldOf =
    std::remove_reference_t<decltype((std::declval<Object&>().*....*path))>;

template <class Result, class... Given> auto OfDocument(Result (ReportDocument::*method)(Given...))
{
    return [method](RdiDoc doc, Given... given) { return (doc->*method)(given...); };
}

template <class Result, class... Given> auto OfDocument(Result (ReportDocument::*method)(Given...) const)
{
    return [method](RdiDoc doc, Given... given) { return (doc->*method)(given...); };
}

/// A constant or a function under its own name.
#define NAMED(field) {#field, field}
