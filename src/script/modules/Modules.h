#pragma once
#include "script/machine/LuaModule.h"

/// The modules that every engine opens: those of this folder, and those that subjects have entered. Several may share a
/// name, and so a table.
const std::vector<const LuaModule*>& LuaModules();
void EnterLuaModule(const LuaModule& module); // which lasts; a second time changes nothing

const LuaModule& RdiWindowModule();
const LuaModule& RdiPagesModule();
const LuaModule& RdiObjectsModule();
const LuaModule& IniModule();
const LuaModule& MsgModule();
const LuaModule& SqlBaseModule();  // the database and the current race
const LuaModule& SqlTableModule(); // tables in memory
const LuaModule& XmlModule();

class CIniDocument;
class CSqlTable;
template <> inline constexpr const char* luaKind<CIniDocument> = "un fichier INI ouvert";
template <> inline constexpr const char* luaKind<CSqlTable> = "une table de sql";
