#include "script/machine/LuaModule.h"

int LuaField::Enter(lua_State* state)
{
    return CatchForLua(state, [state] {
        if (CLuaVirtualMachine::Of(state).IsHalted()) throw LuaError("le script est fermé");
        return static_cast<const LuaField*>(lua_touserdata(state, lua_upvalueindex(1)))->run(state);
    });
}

void LuaField::SetIn(lua_State* state) const
{
    if (run) {
        lua_pushlightuserdata(state, const_cast<LuaField*>(this));
        lua_pushcclosure(state, Enter, 1);
    } else LuaPush(state, constant);
    lua_setfield(state, -2, name);
}
