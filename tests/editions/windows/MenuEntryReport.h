#pragma once
#include "core/Folders.h"
#include "editions/settings/LayoutFile.h"
#include "editions/windows/SettingsModule.h"
#include "script/LuaReport.h"
#include "script/modules/Modules.h"

/// The shipped script on an entry of a menu, as the menu hands it over.
struct MenuEntryReport : CLuaReport {
    MenuEntryReport(const CBase& base, const QString& menu, const QString& key) : CLuaReport(nullptr, base)
    {
        machine.Open(SettingsModule());
        script.RunFile(FindFile("Menu/TestTemplate.Lua"));
        script.Set("file", FindFile("Edition/" + menu + ".INI"));
        script.Set("key", key);
        script.Set("settings", FindFile(EditionFileName(base)));
    }
};
