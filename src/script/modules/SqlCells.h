#pragma once
#include "data/tables/SqlTable.h"
#include "script/modules/Modules.h"

/// A column as a script gives it: by its name, or by its number from 0.
class LuaColumn {
public:
    int In(const CSqlTable& table) const; // a script error when it is not there

private:
    friend LuaType<LuaColumn>;
    QUtf8StringView name; // in Lua's memory, during the call
    int number = -1;
};

template <> struct LuaType<LuaColumn> {
    static LuaColumn Read(lua_State* state, int index);
};

/// A value of any class as a number: a text by its beginning; 0 when it is missing or null.
double NumberOf(const CSqlData* value);

/// Nil makes it null; a text is read in the format of its column.
void SetCell(CSqlTable& table, int row, int column, const LuaValue& value);

CSqlField NewField(const QString& name, const QString& type); // "text", "int", "double", "chrono", "clt" or "date"
