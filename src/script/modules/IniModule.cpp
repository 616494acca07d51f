#include "data/documents/IniDocument.h"
#include "script/LuaEngine.h"
#include "script/modules/Modules.h"

namespace {

// A file that is shipped is read where it lies, and saved into the home folder.
class ScriptIni : public CIniDocument {
public:
    ScriptIni(const CLuaVirtualMachine& machine, const QString& name) : exists(Open(machine.FindBesideScript(name)))
    {
        SaveAs(machine.PathToWrite(name));
    }
    const bool exists;
};

}

using Ini = CIniDocument;
using Text = const QString&;

const LuaModule& IniModule()
{
    static const LuaModule module{"ini",
        {
            {"Open",
                [](CLuaEngine& engine, Text name) {
                    auto ini = std::make_unique<ScriptIni>(engine.machine, name);
                    const bool exists = ini->exists;
                    return std::tuple(std::unique_ptr<Ini>(std::move(ini)), exists);
                }},
            {"Close", [](CLuaEngine& engine, Ini& ini) { engine.machine.handles.TakeBack(&ini); }},
            {"LoadFile", [](Ini& ini) { return ini.LoadFile(); }},
            {"GetFileName", [](const Ini& ini) { return ini.GetFileName(); }},
            {"Save", [](Ini& ini) { return QDir().mkpath(QFileInfo(ini.GetFileName()).path()) && ini.Save(true); }},

            {"GetString",
                [](const Ini& ini, Text section, Text key, std::optional<QString> missing) {
                    return ini.GetString(section, key, missing.value_or(""));
                }},
            {"GetInt",
                [](const Ini& ini, Text section, Text key, std::optional<int> missing) {
                    return ini.GetInt(section, key, missing.value_or(0));
                }},
            {"GetSubString",
                [](const Ini& ini, Text section, Text key, QChar separator, bool trim) {
                    return ini.GetSubString(section, key, separator, trim);
                }},
            {"HasSection", [](const Ini& ini, Text section) { return ini.HasSection(section); }},
            {"HasKey", [](const Ini& ini, Text section, Text key) { return ini.HasKey(section, key); }},
            {"GetKeys", [](const Ini& ini, Text section) { return ini.GetKeys(section); }},
            {"GetKeyValuePairs", [](const Ini& ini, Text section) { return ini.GetKeyValuePairs(section); }},
            {"GetSections", [](const Ini& ini) { return ini.GetSections(); }},

            {"SetString",
                [](Ini& ini, Text section, Text key, Text value) { return ini.SetString(section, key, value); }},
            {"SetInt", [](Ini& ini, Text section, Text key, int value) { return ini.SetInt(section, key, value); }},
            {"DeleteKey", [](Ini& ini, Text section, Text key) { return ini.DeleteKey(section, key); }},
            {"DeleteSection", [](Ini& ini, Text section) { return ini.DeleteSection(section); }},
        }};
    return module;
}
