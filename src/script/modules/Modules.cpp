#include "script/modules/Modules.h"

static std::vector<const LuaModule*>& Entered()
{
    static std::vector<const LuaModule*> modules{
        &RdiWindowModule(),
        &RdiPagesModule(),
        &RdiObjectsModule(),
        &IniModule(),
        &MsgModule(),
        &SqlBaseModule(),
        &SqlTableModule(),
        &XmlModule(),
    };
    return modules;
}

const std::vector<const LuaModule*>& LuaModules() { return Entered(); }

void EnterLuaModule(const LuaModule& module)
{
    if (std::ranges::count(Entered(), &module) == 0) Entered().push_back(&module);
}
