#include "script/modules/rdi/RdiTypes.h"
#include "designer/preview/ReportPreviewDialog.h"
#include "script/LuaEngine.h"

RdiDoc LuaType<RdiDoc>::Read(lua_State* state, int index)
{
    const LuaHandles& handles = CLuaVirtualMachine::Of(state).handles;
    if (RdiDoc exported = handles.Find<ReportDocument>(LuaHandleAt(state, index))) return exported;
    auto& preview = LuaObjectAt<CReportPreviewDialog>(state, index);
    preview.editor.viewport()->update(); // whatever the script does with it is seen once the script has returned
    return &preview.document;
}

Position LuaType<Position>::Read(lua_State* state, int index)
{
    return Position::FromScript(LuaType<std::optional<int>>::Read(state, index).value_or(int(PositionCode::FREE)));
}

char LuaType<char>::Read(lua_State* state, int index)
{
    const QString text = LuaType<QString>::Read(state, index);
    if (text.size() != 1 || !text[0].isLetter()) RefuseArgument(state, index, "une seule lettre");
    return text[0].toUpper().toLatin1();
}
